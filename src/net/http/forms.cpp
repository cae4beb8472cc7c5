#include "net/http/forms.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/base/errors.h"
#include "engine/base/unicode.h"
#include "engine/crypto/crypto.h"
#include "net/http/http_json.h"
#include "net/http/http_request.h"
#include "net/io/http_extensions.h"

namespace net {
namespace {

constexpr std::size_t LongText = 256;

// Names stand in quotation marks in a line of their own, which they must not leave.
std::string Quoted(std::string_view name) {
  std::string quoted = "\"";
  for (const char c : name) {
    if (c == '"' || HttpExtensions::IsControl(c)) {
      quoted += fmt::format("%{:02X}", c);
    } else {
      quoted += c;
    }
  }
  return quoted + '"';
}

}  // namespace

bool FormBase::NeedsMultipart() const {
  return std::ranges::any_of(Fields, [](const FormField& field) {
    return !field.FileName.empty() || engine::Utf16Length(field.Text) > LongText;
  });
}

void FormBase::PrepareRequest(HttpRequest& request) const { request.SetHeader("Content-Type", ContentType()); }

const Bytes& FormBase::GetData() {
  if (!_data) {
    const std::string text = Build();
    _data.emplace(text.begin(), text.end());
  }
  return *_data;
}

std::string FormBase::ContentType() const { throw engine::NotImplementedError("collected fields have no form yet"); }
std::string FormBase::Build() const { throw engine::NotImplementedError("collected fields have no form yet"); }

std::string UrlEncodedForm::ContentType() const { return "application/x-www-form-urlencoded"; }

std::string UrlEncodedForm::Build() const {
  std::string text;
  for (const FormField& field : Fields) {
    if (!text.empty()) text += '&';
    text += Uri::EscapeDataString(field.Name) + '=' + Uri::EscapeDataString(field.Text);
  }
  return text;
}

MultipartForm::MultipartForm(const FormBase& fields)
    : FormBase(fields), _boundary("CellarlightForm" + engine::ToHex(engine::StrongRandom(12))) {}

std::string MultipartForm::ContentType() const {
  return fmt::format("multipart/form-data; boundary=\"{}\"", _boundary);
}

std::string MultipartForm::Build() const {
  std::string text;
  for (const FormField& field : Fields) {
    if (std::ranges::any_of(field.MimeType, HttpExtensions::IsControl)) {
      throw engine::ArgumentError(fmt::format("the type of the form field \"{}\" has more than one line", field.Name));
    }
    text += fmt::format("--{}\r\nContent-Disposition: form-data; name={}", _boundary, Quoted(field.Name));
    if (!field.FileName.empty()) text += "; filename=" + Quoted(field.FileName);
    text += "\r\n";
    if (!field.MimeType.empty()) text += fmt::format("Content-Type: {}\r\n", field.MimeType);
    text += fmt::format("Content-Length: {}\r\n\r\n", field.Text.size());
    text += field.Text + "\r\n";
  }
  return text + fmt::format("--{}--\r\n", _boundary);
}

std::string JsonForm::ContentType() const { return "application/json"; }

std::string JsonForm::Build() const {
  ValueMap map;
  for (const FormField& field : Fields) {
    if (!map.Add(field.Name, field.Text)) {
      throw engine::ArgumentError(fmt::format("the form has two fields \"{}\", JSON takes one", field.Name));
    }
  }
  return *HttpJson::Encode(map);
}

void HttpRequest::AddField(std::string name, std::string value) {
  if (!FieldCollector) FieldCollector = std::make_shared<FormBase>();
  FieldCollector->AddField(std::move(name), std::move(value));
}

FormBase* HttpRequest::GetForm() {
  if (FormImpl || !FieldCollector) return FormImpl.get();
  const bool isAutomatic = FormUsage == net::FormUsage::Automatic;
  if (FormUsage == net::FormUsage::Json) {
    FormImpl = std::make_shared<JsonForm>(*FieldCollector);
  } else if (isAutomatic ? FieldCollector->NeedsMultipart() : FormUsage == net::FormUsage::Multipart) {
    FormImpl = std::make_shared<MultipartForm>(*FieldCollector);
  } else {
    FormImpl = std::make_shared<UrlEncodedForm>(*FieldCollector);
  }
  return FormImpl.get();
}

const Bytes* HttpRequest::GetEntityBody() {
  if (RawData) return &*RawData;
  if (!FormImpl && (!FieldCollector || FieldCollector->IsEmpty())) return nullptr;
  return &GetForm()->GetData();
}

}  // namespace net
