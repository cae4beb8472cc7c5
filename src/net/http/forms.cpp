/*
 * Turns collected form fields into a request body and the matching Content-Type. A plain FormBase
 * only holds the fields; each format wraps a shared collection and overrides ContentType and
 * Build, which PrepareRequest and GetData call. The body is built on the first GetData and then
 * kept, so fields must be complete by then. Only the multipart format converts texts to the
 * encoding of their field.
 */
#include "net/http/forms.h"

#include <fmt/format.h>
#include <iconv.h>

#include <algorithm>
#include <cerrno>

#include "engine/base/encoding.h"
#include "engine/base/errors.h"
#include "engine/base/unicode.h"
#include "engine/crypto/crypto.h"
#include "net/http/http_json.h"
#include "net/http/http_request.h"
#include "net/io/http_extensions.h"

namespace net {
namespace {

constexpr std::size_t LongText = 256;
constexpr std::size_t RoomForHeaders = 512;  // of a part: a large body must not be copied while it grows

// Names are quoted in a header line, so quotes and control characters must be escaped.
std::string Quoted(std::string_view name) {
  // For example, a"b becomes "a%22b", with the outer quotes included in the result.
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

bool IsUtf8(std::string_view encoding) { return HttpExtensions::EqualsIgnoreCase(encoding, "utf-8"); }

std::unique_ptr<void, int (*)(iconv_t)> OpenEncoder(const std::string& encoding) {
  const iconv_t encoder = iconv_open(encoding.c_str(), "UTF-8");
  // iconv_open reports failure as -1, not as null, so this must be checked before the unique_ptr
  // takes the handle and would pass it to iconv_close.
  if (encoder == reinterpret_cast<iconv_t>(-1)) {
    throw engine::ArgumentError(fmt::format("unknown encoding \"{}\"", encoding));
  }
  return {encoder, iconv_close};
}

}  // namespace

// The view refers either to Text or to the caller's buffer. Use it before the field changes or the
// buffer is passed in again.
std::string_view FormField::GetPayload(std::string& converted) const {
  if (Encoding.empty() || IsUtf8(Encoding)) return Text;
  const auto encoder = OpenEncoder(Encoding);
  // Repaired first, because iconv also reports malformed input as EILSEQ, which the loop below
  // takes to mean a character that the target encoding lacks.
  std::string source = engine::RepairUtf8(Text);
  // Four bytes for each source byte, and some for a byte order mark or final sequence: the two
  // bytes of "é" get 24. The buffer does not grow later; if it were too small, iconv would fail
  // with E2BIG and the loop would throw.
  converted.assign(source.size() * 4 + 16, '\0');
  char* from = source.data();
  char* to = converted.data();
  std::size_t left = source.size();
  std::size_t room = converted.size();
  // iconv advances both pointers and lowers both counts, so after a failure `from` stands at the
  // character that could not be converted, and the next round continues from there.
  while (iconv(encoder.get(), &from, &left, &to, &room) == static_cast<std::size_t>(-1)) {
    if (errno != EILSEQ) throw engine::FormatError(fmt::format("\"{}\" cannot be encoded in {}", Name, Encoding));
    char mark[] = "?";
    char* markStart = mark;
    std::size_t markSize = 1;
    iconv(encoder.get(), &markStart, &markSize, &to, &room);
    // Skips one whole character, so that it yields one question mark. For the emoji F0 9F 98 80,
    // the first pass steps over F0 and the condition then matches the other three bytes.
    do {
      ++from;
      --left;
    } while (left > 0 && (*from & 0xc0) == 0x80);  // the remaining bytes of the character
  }
  iconv(encoder.get(), nullptr, nullptr, &to, &room);  // some encodings require a final sequence
  // `room` is what was left unused, so this cuts off the zeros behind the converted text.
  converted.resize(converted.size() - room);
  return converted;
}

void FormBase::AddField(std::string name, std::string text, std::string_view encoding) {
  // The encoder is closed again at once. Opening it here reports an unknown encoding to the caller
  // who adds the field, not later when the body is built.
  if (!encoding.empty() && !IsUtf8(encoding)) OpenEncoder(std::string(encoding));
  Fields.push_back({.Name = std::move(name),
                    .Text = std::move(text),
                    .MimeType = encoding.empty() ? "" : fmt::format("text/plain; charset={}", encoding),
                    .Encoding = std::string(encoding)});
}

bool FormBase::NeedsMultipart() const {
  return std::ranges::any_of(Fields, [](const FormField& field) {
    // Counts UTF-16 units, not bytes: a text of 256 units is still short, one of 257 is not.
    return !field.FileName.empty() || engine::Utf16Length(field.Text) > LongText;
  });
}

void FormBase::PrepareRequest(HttpRequest& request) const { request.SetHeader("Content-Type", ContentType()); }

const std::string& FormBase::GetData() {
  // If Build throws, nothing is stored, and the next call tries again.
  if (!_data) _data = Build();
  return *_data;
}

std::string FormBase::ContentType() const { throw engine::NotImplementedError("collected fields have no form yet"); }
std::string FormBase::Build() const { throw engine::NotImplementedError("collected fields have no form yet"); }

std::string UrlEncodedForm::ContentType() const { return "application/x-www-form-urlencoded"; }

std::string UrlEncodedForm::Build() const {
  std::string text;
  for (const FormField& field : _collected->Fields) {
    // Two fields "a b" = "1" and "c" = "2" give a%20b=1&c=2.
    if (!text.empty()) text += '&';
    text += Uri::EscapeDataString(field.Name) + '=' + Uri::EscapeDataString(field.Text);
  }
  return text;
}

// The boundary is drawn once per form, because the header and the body must name the same one.
// Nothing searches the fields for it; 12 random bytes, written as 24 hex digits, make a clash very
// unlikely.
MultipartForm::MultipartForm(std::shared_ptr<const FormBase> collected)
    : _collected(std::move(collected)), _boundary("CellarlightForm" + engine::ToHex(engine::StrongRandom(12))) {}

std::string MultipartForm::ContentType() const {
  return fmt::format("multipart/form-data; boundary=\"{}\"", _boundary);
}

std::string MultipartForm::Build() const {
  std::size_t size = 0;
  for (const FormField& field : _collected->Fields) size += field.Text.size() + RoomForHeaders;
  std::string text, converted;
  text.reserve(size);
  for (const FormField& field : _collected->Fields) {
    // Unlike the names, the type is written without escaping, so a line break in it would end its
    // header line early.
    if (std::ranges::any_of(field.MimeType, HttpExtensions::IsControl)) {
      throw engine::ArgumentError(fmt::format("the type of the form field \"{}\" contains a line break", field.Name));
    }
    text += fmt::format("--{}\r\nContent-Disposition: form-data; name={}", _boundary, Quoted(field.Name));
    if (!field.FileName.empty()) text += "; filename=" + Quoted(field.FileName);
    text += "\r\n";
    if (!field.MimeType.empty()) text += fmt::format("Content-Type: {}\r\n", field.MimeType);
    // The length must be that of the converted text. The payload may point into `converted`, which
    // the next field overwrites, so it is appended within the same round.
    const std::string_view payload = field.GetPayload(converted);
    text += fmt::format("Content-Length: {}\r\n\r\n", payload.size());
    text += payload;
    text += "\r\n";
  }
  // The two hyphens at the end mark the last boundary. Without fields, this line is the whole
  // body.
  text += fmt::format("--{}--\r\n", _boundary);
  return text;
}

std::string JsonForm::ContentType() const { return "application/json"; }

std::string JsonForm::Build() const {
  ValueMap map;
  for (const FormField& field : _collected->Fields) {
    if (!map.Add(field.Name, field.Text)) {
      throw engine::ArgumentError(fmt::format("the form has two fields \"{}\", JSON allows only one", field.Name));
    }
  }
  return *HttpJson::Encode(map);
}

}  // namespace net
