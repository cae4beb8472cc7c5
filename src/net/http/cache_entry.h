// Cache metadata of one stored response: how long it stays fresh, and how to revalidate it. The response itself, head
// and decoded body, is in a separate file.
#pragma once

#include <string>

#include "engine/base/date_time.h"
#include "net/http/types.h"
#include "net/io/binary_record.h"
#include "net/io/uri.h"

namespace net {

class CacheEntry {
 public:
  CacheEntry(net::Uri uri, std::uint64_t fileIndex);
  static std::shared_ptr<CacheEntry> ReadFrom(net::Uri uri, BinaryReader& reader);
  void SaveTo(BinaryWriter& writer) const;

  void SetUpCachingValues(const HttpResponse& response);
  void Refresh(const HttpResponse& notModified);  // a server that confirms a response may extend its lifetime
  bool WillExpireInTheFuture() const;             // fresh: usable without asking the server
  bool CanBeUsedAgain() const;                    // fresh, or can be revalidated
  void SetUpRevalidationHeaders(HttpRequest& request) const;

  net::Uri Uri;
  std::uint64_t FileIndex;
  std::int32_t BodyLength = -1;  // -1 until the response is complete
  engine::DateTime LastAccess;
  std::string ETag;
  std::string LastModified;
  engine::DateTime Expires;
  std::int64_t Age = 0;
  std::int64_t MaxAge = -1;  // seconds; -1 if not specified
  engine::DateTime Date;
  bool MustRevalidate = false;
  engine::DateTime Received;

 private:
  void SetCacheControl(const std::string& value);
};

}  // namespace net
