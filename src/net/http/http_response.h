// The answer to a request: status, headers and body, decoded where the server had compressed it.
//
// A request that streams gets its body in fragments: its callback is called whenever the queue is full and once more
// at the end, and takes them. Until then the reader waits, so a download of any size needs little memory.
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

// Which part of the whole a partial response carries; a length of -1 stands for an unknown total.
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
  std::string Describe() const;                                  // "404 Not Found: no such lamp", for people
  std::string GetDataAsText() const;                             // with replacement characters where it is no UTF-8
  virtual std::vector<PooledBuffer> GetStreamedFragments() = 0;  // those that wait, perhaps none

  // Names in any letter case.
  const std::vector<std::string>* GetHeaderValues(std::string_view name) const;
  const std::string* GetFirstHeaderValue(std::string_view name) const;
  bool HasHeaderWithValue(std::string_view name, std::string_view value) const;  // in any case, also as one of several
  bool HasHeader(std::string_view name) const { return GetHeaderValues(name); }
  std::optional<HttpRange> GetRange() const;  // throws FormatError where the header is malformed

  int VersionMajor = 0;
  int VersionMinor = 0;
  int StatusCode = 0;
  std::string Message;
  HeaderTable Headers;                           // names in lower case
  Bytes Data;                                    // the decoded body, unless it is streamed
  std::vector<std::shared_ptr<Cookie>> Cookies;  // that came with it
  bool IsFromCache;
  std::shared_ptr<const CacheEntry> CacheRecord;
  const bool IsStreamed;
  std::atomic<bool> IsStreamingFinished = false;
  bool IsUpgraded = false;  // speaks another protocol now

 protected:
  HttpResponse(bool isStreamed, bool isFromCache) : IsFromCache(isFromCache), IsStreamed(isStreamed) {}
};

}  // namespace net
