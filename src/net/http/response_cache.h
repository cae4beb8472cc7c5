// Answers to GET requests, kept on disk: fresh ones are used again without asking the server, older ones when the
// server says that they still hold. Whether a request looks here at all is its own choice.
//
// Each answer has a file of its own; an index beside them says what they are. An answer counts only once it is
// complete: a download that fails leaves the cache as it was. Where files are not to be had, all of this does nothing.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "engine/base/date_time.h"
#include "net/http/cache_entry.h"
#include "net/io/stream.h"

namespace net {

struct CacheMaintenanceParams {
  engine::TimeSpan DeleteOlder;  // answers that nobody wanted for so long
  std::uint64_t MaxCacheSize;    // bytes; the longest unused go first
};

// Takes the body of an answer. Without Finish there is no new answer.
class CacheWriter {
 public:
  CacheWriter(std::shared_ptr<CacheEntry> entry, std::unique_ptr<Stream> stream, std::uint64_t generation);
  ~CacheWriter();
  CacheWriter(const CacheWriter&) = delete;

  void Write(ByteView data);  // a full disk costs the stored copy, not the request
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
  static void SaveLibrary();  // changes are saved soon by themselves; this waits for it

  static bool IsCacheable(HttpMethod method, const HttpResponse& response);
  static void SetHeaders(HttpRequest& request);  // asks the server whether the stored answer still holds
  static bool MayHave(const Uri& uri);           // waits for nobody: true also where it is not known now
  static std::optional<StoredAnswer> OpenFresh(const Uri& uri);
  static std::optional<StoredAnswer> Open(const Uri& uri);
  static void Refresh(const Uri& uri, const HttpResponse& notModified);
  static void Store(HttpRequest& request, const HttpResponse& response);
  static std::unique_ptr<CacheWriter> PrepareStreamed(HttpRequest& request, const HttpResponse& response);
  static bool IsMeantFor(HttpRequest& request, HttpResponse& stored);  // once its head has been read
  static void DeleteEntity(const Uri& uri);

  static void BeginClear();  // on a worker thread, as maintenance is
  static void BeginMaintenance(const CacheMaintenanceParams& params);
  static int GetCacheEntityCount();
  static std::uint64_t GetCacheSize();  // bytes

  static void Reset();  // for tests: as if the program had just started
};

}  // namespace net
