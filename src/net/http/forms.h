// Form fields as the body of a request, in three forms. HttpRequest::AddField collects them, and its FormUsage chooses
// the form. A file goes with them like this:
//
//   request->AddField("title", "Home");
//   request->FieldCollector->Fields.push_back({"photo", bytes, "home.png", "image/png"});
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "net/http/types.h"
#include "net/io/bytes.h"

namespace net {

struct FormField {
  std::string Name;
  std::string Text;  // or the bytes of a file
  std::string FileName = {};
  std::string MimeType = "text/plain; charset=utf-8";
};

// The fields as they are collected. Forms derive from it and have a copy of the fields.
class FormBase {
 public:
  virtual ~FormBase() = default;

  void AddField(std::string name, std::string text) { Fields.push_back({std::move(name), std::move(text)}); }
  bool IsEmpty() const { return Fields.empty(); }
  bool NeedsMultipart() const;  // for a file, or a text of more than 256 characters

  void PrepareRequest(HttpRequest& request) const;  // sets its content type
  const Bytes& GetData();                           // the body, built once

  std::vector<FormField> Fields;

 protected:
  virtual std::string ContentType() const;
  virtual std::string Build() const;

 private:
  std::optional<Bytes> _data;
};

class UrlEncodedForm : public FormBase {
 public:
  explicit UrlEncodedForm(const FormBase& fields) : FormBase(fields) {}

 protected:
  std::string ContentType() const override;
  std::string Build() const override;
};

class MultipartForm : public FormBase {
 public:
  explicit MultipartForm(const FormBase& fields);

 protected:
  std::string ContentType() const override;
  std::string Build() const override;

 private:
  const std::string _boundary;
};

class JsonForm : public FormBase {
 public:
  explicit JsonForm(const FormBase& fields) : FormBase(fields) {}

 protected:
  std::string ContentType() const override;
  std::string Build() const override;  // throws ArgumentError for a name that occurs twice
};

}  // namespace net
