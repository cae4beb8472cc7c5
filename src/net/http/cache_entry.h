// What the cache knows about one stored answer: how long it stays fresh, and how to ask the server whether it still
// holds. The answer itself, head and decoded body, lies in a file of its own.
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
  void Refresh(const HttpResponse& notModified);  // a server that confirms an answer may prolong its life
  bool WillExpireInTheFuture() const;             // it may be used without asking the server
  bool CanBeUsedAgain() const;                    // it may, or the server can say that it still holds
  void SetUpRevalidationHeaders(HttpRequest& request) const;

  net::Uri Uri;
  std::uint64_t FileIndex;
  std::int32_t BodyLength = -1;  // of an answer that is complete
  engine::DateTime LastAccess;
  std::string ETag;
  std::string LastModified;
  engine::DateTime Expires;
  std::int64_t Age = 0;
  std::int64_t MaxAge = -1;  // seconds; -1 when the server named none
  engine::DateTime Date;
  bool MustRevalidate = false;
  engine::DateTime Received;

 private:
  void SetCacheControl(const std::string& value);
};

}  // namespace net
