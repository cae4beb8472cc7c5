#include "net/http/http_response.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/base/encoding.h"
#include "engine/base/errors.h"
#include "engine/base/text.h"
#include "net/io/http_extensions.h"

namespace net {

std::string HttpResponse::Describe() const {
  std::string status = std::to_string(StatusCode);
  if (!Message.empty()) status += " " + engine::RepairUtf8(Message);  // many servers send only the number
  const std::string text = GetDataAsText();
  const std::string_view page = HttpExtensions::Trim(text);
  if (page.empty() || page.starts_with('<')) return status;  // pages for browsers only repeat the status at length
  std::size_t length = std::min<std::size_t>(page.size(), 500);
  while (length < page.size() && (page[length] & 0xc0) == 0x80) --length;  // do not split a character
  return fmt::format("{}: {}{}", status, page.substr(0, length), length < page.size() ? "..." : "");
}

std::string HttpResponse::GetDataAsText() const { return engine::RepairUtf8(AsText(Data)); }

const std::vector<std::string>* HttpResponse::GetHeaderValues(std::string_view name) const {
  return Headers.Find(HttpExtensions::ToLower(name));
}

const std::string* HttpResponse::GetFirstHeaderValue(std::string_view name) const {
  const auto* values = GetHeaderValues(name);
  return values ? &values->front() : nullptr;
}

bool HttpResponse::HasHeaderWithValue(std::string_view name, std::string_view value) const {
  const auto* values = GetHeaderValues(name);
  const auto isMeant = [&](std::string_view part) {
    return HttpExtensions::EqualsIgnoreCase(HttpExtensions::Trim(part), value);
  };
  return values && std::ranges::any_of(*values, [&](const std::string& list) {  // "Upgrade, close"
           return std::ranges::any_of(engine::Split(list, ','), isMeant);
         });
}

// "bytes 0-99/1000", "bytes 0-99/*", "bytes */1000"
std::optional<HttpRange> HttpResponse::GetRange() const {
  const std::string* text = GetFirstHeaderValue("content-range");
  if (!text) return std::nullopt;

  std::vector<std::string_view> parts;
  for (std::size_t position = 0; position < text->size();) {
    const auto end = std::min(text->find_first_of(" -/", position), text->size());
    if (end > position) parts.push_back(std::string_view(*text).substr(position, end - position));
    position = end + 1;
  }
  const auto part = [&](std::size_t index) {
    if (index >= parts.size()) throw engine::FormatError(fmt::format("\"{}\" is not a valid range", *text));
    return parts[index];
  };
  if (part(1) == "*") return HttpRange{.ContentLength = HttpExtensions::ToLength(part(2))};

  const auto length = HttpExtensions::ToLength;
  HttpRange range{length(part(1)), length(part(2)), part(3) == "*" ? -1 : length(part(3)), false};
  range.IsValid = range.LastBytePos < range.ContentLength && range.LastBytePos >= range.FirstBytePos;
  return range;
}

}  // namespace net
