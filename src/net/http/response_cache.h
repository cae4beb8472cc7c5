// Caches responses to GET requests on disk. Fresh ones are reused without asking the server, older ones after the
// server has confirmed them. Each request decides whether to use the cache.
//
// Each response has its own file, and an index describes them all. Only complete responses are added, so a failed
// download leaves the cache unchanged. Without a working file system, all functions do nothing.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "engine/base/date_time.h"
#include "net/http/cache_entry.h"
#include "net/io/stream.h"

namespace net {

struct CacheMaintenanceParams {
  engine::TimeSpan DeleteOlder;  // responses not used for this long
  std::uint64_t MaxCacheSize;    // bytes; the least recently used are deleted first
};

// Writes the body of a response. The response is only stored by calling Finish.
class CacheWriter {
 public:
  CacheWriter(std::shared_ptr<CacheEntry> entry, std::unique_ptr<Stream> stream, std::uint64_t generation);
  ~CacheWriter();
  CacheWriter(const CacheWriter&) = delete;

  void Write(ByteView data);  // if this fails, for example on a full disk, only the stored copy is lost
  void Finish();

 private:
  void GiveUp();

  const std::shared_ptr<CacheEntry> _entry;
  std::unique_ptr<Stream> _stream;
  const std::uint64_t _generation;  // of the cache: clearing it starts a new one
  std::int64_t _length = 0;
};

class ResponseCache {
 public:
  struct StoredAnswer {
    std::shared_ptr<const CacheEntry> entry;
    std::shared_ptr<Stream> stream;  // head and body
  };

  static bool IsSupported();
  static void CheckSetup();   // loads the index, once
  static void SaveLibrary();  // changes are saved automatically soon; this saves them now

  static bool IsCacheable(HttpMethod method, const HttpResponse& response);
  static void SetHeaders(HttpRequest& request);  // for revalidating the stored response
  static bool MayHave(const Uri& uri);           // never blocks; true if this cannot be determined now
  static std::optional<StoredAnswer> OpenFresh(const Uri& uri);
  static std::optional<StoredAnswer> Open(const Uri& uri);
  static void Refresh(const Uri& uri, const HttpResponse& notModified);
  static void Store(HttpRequest& request, const HttpResponse& response);
  static std::unique_ptr<CacheWriter> PrepareStreamed(HttpRequest& request, const HttpResponse& response);
  static bool IsMeantFor(HttpRequest& request, HttpResponse& stored);  // call once the stored head has been read
  static void DeleteEntity(const Uri& uri);

  static void BeginClear();  // on a worker thread, like maintenance
  static void BeginMaintenance(const CacheMaintenanceParams& params);
  static int GetCacheEntityCount();
  static std::uint64_t GetCacheSize();  // bytes

  static void Reset();  // for tests: as at program start
};

}  // namespace net
