// Encodes form fields as a request body, in one of three formats. HttpRequest::AddField collects them, and its
// FormUsage selects the format. To add a file:
//
//   request->AddField("title", "Home");
//   request->FieldCollector->Fields.push_back({"photo", bytes, "home.png", "image/png"});
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "net/http/types.h"

namespace net {

struct FormField {
  std::string Name;
  std::string Text;  // or the contents of a file
  std::string FileName = {};
  std::string MimeType = {};
  std::string Encoding = {};  // to convert the text to; empty leaves it unchanged

  std::string_view GetPayload(std::string& converted) const;  // a view of the text, unless it must be converted
};

// Collects the fields. The formats derive from it and share the fields of another, because files may be large.
class FormBase {
 public:
  virtual ~FormBase() = default;

  // Characters that the encoding lacks become question marks. An unknown encoding throws ArgumentError; with an empty
  // one, a multipart form sends the text as it is, without a content type.
  void AddField(std::string name, std::string text, std::string_view encoding = "utf-8");
  bool IsEmpty() const { return Fields.empty(); }
  bool NeedsMultipart() const;  // for a file, or a text of more than 256 characters

  void PrepareRequest(HttpRequest& request) const;  // sets the content type
  const std::string& GetData();                     // the body, built once

  std::vector<FormField> Fields;

 protected:
  virtual std::string ContentType() const;
  virtual std::string Build() const;

 private:
  std::optional<std::string> _data;
};

class UrlEncodedForm : public FormBase {
 public:
  explicit UrlEncodedForm(std::shared_ptr<const FormBase> collected) : _collected(std::move(collected)) {}

 protected:
  std::string ContentType() const override;
  std::string Build() const override;

 private:
  const std::shared_ptr<const FormBase> _collected;
};

class MultipartForm : public FormBase {
 public:
  explicit MultipartForm(std::shared_ptr<const FormBase> collected);

 protected:
  std::string ContentType() const override;
  std::string Build() const override;

 private:
  const std::shared_ptr<const FormBase> _collected;
  const std::string _boundary;
};

class JsonForm : public FormBase {
 public:
  explicit JsonForm(std::shared_ptr<const FormBase> collected) : _collected(std::move(collected)) {}

 protected:
  std::string ContentType() const override;
  std::string Build() const override;  // throws ArgumentError for a duplicate name

 private:
  const std::shared_ptr<const FormBase> _collected;
};

}  // namespace net
