/*
 * Loads the input as the index of the response cache, from a file system held in memory. Whatever
 * the cache makes of it has to survive a round trip: after saving and a reset, the count and the
 * size must be the same as before.
 */
#include <thread>

#include "engine/base/errors.h"
#include "net/fuzz/fuzz.h"
#include "net/http/http_library_manager.h"
#include "net/http/response_cache.h"
#include "net/io/pooled_memory_stream.h"
#include "net/io/thread_pool.h"

using namespace net;

namespace {

// Contains a single file, the index, and claims that the responses exist.
class IndexOnly : public FileSystemService {
 public:
  void CreateDirectory(const std::string&) override {}
  bool DirectoryExists(const std::string&) override { return true; }
  std::vector<std::string> ListFiles(const std::string&) override { return {}; }
  void DeleteFile(const std::string&) override {}
  bool FileExists(const std::string&) override { return true; }
  // Written content becomes the index only here, so until then a reader still gets the previous
  // one.
  void ReplaceFile(const std::string&, const std::string&) override { index = written; }
  std::unique_ptr<Stream> OpenFile(const std::string&, FileOpenMode mode) override {
    if (mode != FileOpenMode::OpenRead) return std::make_unique<Writer>(*this);
    auto stream = std::make_unique<PooledMemoryStream>();
    stream->Write(AsBytes(index));
    // Writing leaves the position at the end, so the reader has to be put back to the start.
    stream->Seek(0);
    return stream;
  }

  std::string index;
  std::string written;

 private:
  struct Writer : PooledMemoryStream {
    explicit Writer(IndexOnly& owner) : files(owner) {}
    // The content reaches the owner only on Dispose. The owner has to outlive the writer, which
    // holds a reference to it.
    void Dispose() override { files.written = AsText(Content()); }
    IndexOnly& files;
  };
};

}  // namespace

void Fuzz(std::string_view input) {
  HttpLibraryManager::GetLogger()->SetLevel(LogLevel::None);
  const auto files = std::make_shared<IndexOnly>();
  files->index = input;
  HttpLibraryManager::SetFileSystem(files);
  // The file system is set before the reset, so that the cache starts anew from the input.
  ResponseCache::Reset();
  const int count = ResponseCache::GetCacheEntityCount();
  const std::uint64_t size = ResponseCache::GetCacheSize();
  while (ThreadPool::RunningJobs() > 0) std::this_thread::yield();  // an outdated index is replaced immediately
  // The result is ignored, but the final check also requires that this lookup leaves the count and
  // the size unchanged.
  ResponseCache::OpenFresh(Uri("http://a.test/"));

  ResponseCache::SaveLibrary();  // what was read can be written and read again
  ResponseCache::Reset();
  Check(ResponseCache::GetCacheEntityCount() == count && ResponseCache::GetCacheSize() == size);
}
