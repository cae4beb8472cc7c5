// Form fields as the body of a request, in three forms. HttpRequest::AddField collects them, and its FormUsage chooses
// the form. A file goes with them like this:
//
//   request->AddField("title", "Home");
//   request->FieldCollector->Fields.push_back({"photo", bytes, "home.png", "image/png"});
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "net/http/types.h"
#include "net/io/bytes.h"

namespace net {

struct FormField {
  std::string Name;
  std::string Text;  // or the bytes of a file
  std::string FileName = {};
  std::string MimeType = {};
  std::string Encoding = {};  // that a text shall have; none leaves it as it is

  std::string GetPayload() const;
};

// The fields as they are collected. Forms derive from it and have a copy of the fields.
class FormBase {
 public:
  virtual ~FormBase() = default;

  // A letter that the encoding lacks becomes a question mark; one that nobody knows throws an ArgumentError.
  void AddField(std::string name, std::string text, std::string_view encoding = "utf-8");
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
