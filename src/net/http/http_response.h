// The response to a request: status, headers and the decoded body.
//
// A streamed body arrives in fragments. The request's callback is called whenever the queue is full, when the body
// breaks off, and once more at the end, and should fetch the fragments. The reader pauses until then, so a download of
// any size needs little memory.
//
//   for (const PooledBuffer& fragment : response->GetStreamedFragments()) file.Write(fragment);
//   if (response->IsStreamingFinished) Show("done");
#pragma once

#include <atomic>
#include <optional>

#include "net/http/header_table.h"
#include "net/http/types.h"
#include "net/io/buffer_pool.h"

namespace net {

// The part of the whole that a partial response contains; a length of -1 means that the total is unknown.
struct HttpRange {
  std::int64_t FirstBytePos = 0;
  std::int64_t LastBytePos = 0;
  std::int64_t ContentLength = -1;
  bool IsValid = false;
};

class HttpResponse {
 public:
  virtual ~HttpResponse() = default;
  HttpResponse(const HttpResponse&) = delete;

  bool IsSuccess() const { return (StatusCode >= 200 && StatusCode < 300) || StatusCode == 304; }
  std::string Describe() const;                                  // "404 Not Found: no such lamp", to show to the user
  std::string GetDataAsText() const;                             // invalid UTF-8 becomes replacement characters
  virtual std::vector<PooledBuffer> GetStreamedFragments() = 0;  // those available, possibly none

  // Header names are case-insensitive.
  const std::vector<std::string>* GetHeaderValues(std::string_view name) const;
  const std::string* GetFirstHeaderValue(std::string_view name) const;
  bool HasHeaderWithValue(std::string_view name, std::string_view value) const;  // ignores case; also searches lists
  bool HasHeader(std::string_view name) const { return GetHeaderValues(name); }
  std::optional<HttpRange> GetRange() const;  // throws FormatError if the header is malformed

  int VersionMajor = 0;
  int VersionMinor = 0;
  int StatusCode = 0;
  std::string Message;
  HeaderTable Headers;                           // names in lower case
  Bytes Data;                                    // the decoded body, unless it is streamed
  std::vector<std::shared_ptr<Cookie>> Cookies;  // received with it
  bool IsFromCache;
  std::shared_ptr<const CacheEntry> CacheRecord;
  const bool IsStreamed;
  std::atomic<bool> IsStreamingFinished = false;
  bool IsUpgraded = false;  // now speaks another protocol

 protected:
  HttpResponse(bool isStreamed, bool isFromCache) : IsFromCache(isFromCache), IsStreamed(isStreamed) {}
};

}  // namespace net
