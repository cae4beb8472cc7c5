/*
 * Keeps responses as files, with an index of them in memory and on disk. To store one,
 * PrepareStreamed reserves a number and writes the headers, a CacheWriter adds the body, and its
 * Finish enters the response in the index. To use one, OpenAnswer finds and opens it, and
 * IsMeantFor tells whether this request may have it. The state is a single Cache guarded by
 * `lock`, and IsReady loads its entries on first use. Other programs may share the folder, so
 * saving the index first merges what they have saved.
 */
#include "net/http/response_cache.h"

#include <fmt/format.h>

#include <algorithm>
#include <atomic>
#include <charconv>
#include <chrono>
#include <cstring>
#include <map>
#include <mutex>
#include <set>
#include <thread>
#include <vector>

#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/crypto/crypto.h"
#include "net/http/http_library_manager.h"
#include "net/http/http_request.h"
#include "net/http/http_response.h"
#include "net/http/request_work.h"
#include "net/io/http_extensions.h"
#include "net/io/pooled_memory_stream.h"
#include "net/io/thread_pool.h"

namespace net {
namespace {

constexpr int IndexVersion = 2;
// The upper 20 bits count hours since 1970. In a file's name, the last 11 hexadecimal digits are
// the count: hour 480000 is 75300 in hexadecimal, so with the count 1a the name is
// 753000000000001a.
constexpr int CountBits = 44;  // of a file's number; the bits above hold the hour in which it was assigned
constexpr std::size_t MaxPathLength = 255;
constexpr const char* AskerHeader = "stored-for";  // only in the stored file, see RequestWork::AskerOf

using EntryPtr = std::shared_ptr<CacheEntry>;

// Fragment and user information are ignored.
std::string KeyOf(const Uri& uri) { return uri.Origin() + uri.PathAndQuery(); }

std::uint64_t HourNow() { return static_cast<std::uint64_t>(engine::Clock::UtcNow().UnixSeconds()) / 3600; }

// Several programs may share a folder without coordination, so each counts from a random start.
std::uint64_t NewNumber() {
  static std::atomic<std::uint64_t> next = [] {
    std::uint64_t start;
    std::memcpy(&start, engine::StrongRandom(sizeof start).data(), sizeof start);
    return start;
  }();
  return HourNow() << CountBits | (next++ & ((std::uint64_t(1) << CountBits) - 1));
}

// Protected by `lock`.
struct Cache {
  std::mutex saving;  // locked before `lock`, so that an older index never replaces a newer one
  std::mutex lock;
  std::optional<bool> isSupported;  // unset until tried
  bool isLoaded = false;
  std::string folder;
  std::string indexPath;

  std::map<std::string, EntryPtr> entries;
  std::set<std::uint64_t> usedIndexes;  // including responses that are still being written
  // Raised by Clear and Reset. A CacheWriter begun under an older value neither enters its
  // response nor deletes a file.
  std::uint64_t generation = 0;
  std::uint64_t lastSaving = 0;  // identifies the index that we last read or wrote

  bool isClearing = false;
  bool isMaintaining = false;
  bool isSaveDue = false;

  std::string PathOf(const CacheEntry& entry) const { return fmt::format("{}/{:x}", folder, entry.FileIndex); }

  std::uint64_t NextIndex() {
    const std::uint64_t index = NewNumber();
    usedIndexes.insert(index);
    return index;
  }

  EntryPtr Find(const Uri& uri) const {
    const auto found = entries.find(KeyOf(uri));
    return found == entries.end() ? nullptr : found->second;
  }

  void DeleteFile(const CacheEntry& entry) {
    usedIndexes.erase(entry.FileIndex);
    try {
      HttpLibraryManager::FileSystem()->DeleteFile(PathOf(entry));
    } catch (const std::exception&) {  // it will be removed at the next start
    }
  }

  void Remove(const Uri& uri) {
    const auto found = entries.find(KeyOf(uri));
    if (found == entries.end()) return;
    DeleteFile(*found->second);
    entries.erase(found);
  }

  std::uint64_t Size() const {
    std::uint64_t size = 0;
    for (const auto& [key, entry] : entries) size += static_cast<std::uint64_t>(entry->BodyLength);
    return size;
  }

  bool IsReady();
  void SetUp();
  void Load();
  void ReadIndex();
  void Adopt(const EntryPtr& entry);
  void DeleteUnusedFiles(bool evenNewOnes = false);
  void SaveSoon();
  void WriteIndex(Stream& stream);
  void Clear();
  void Maintain(const CacheMaintenanceParams& params);
};

void SaveIndex();

// Never destroyed: worker threads outlive main.
Cache& TheCache() {
  static auto* cache = new Cache;
  return *cache;
}

// Call this inside a catch block, because it describes the current exception.
void Warn(std::string_view what) {
  HttpLibraryManager::GetLogger()->Warning("ResponseCache",
                                           fmt::format("{}: {}", what, engine::Describe(std::current_exception())));
}

// Call with `lock` held, before relying on the entries. Setup is tried once: a failure is
// remembered, and later calls return false without touching the disk again, until Reset.
bool Cache::IsReady() {
  if (!isSupported) {
    try {
      SetUp();
      isSupported = true;
    } catch (const std::exception&) {
      Warn("responses are not cached");
      isSupported = false;
    }
  }
  if (*isSupported && !isLoaded) {
    isLoaded = true;
    Load();
  }
  return *isSupported;
}

void Cache::SetUp() {
  const auto files = HttpLibraryManager::FileSystem();
  const std::string root = HttpLibraryManager::GetRootCacheFolder();
  folder = root + "/http-cache";
  // Beside the folder, not in it, where DeleteUnusedFiles would take it for an unused file.
  indexPath = root + "/http-cache.index";
  if (!files->DirectoryExists(folder)) files->CreateDirectory(folder);
}

void Cache::Load() {
  try {
    // The order matters: before the index is read, no file counts as used. If reading fails,
    // nothing is deleted, so the files of entries not yet read are kept.
    ReadIndex();
    DeleteUnusedFiles();
  } catch (const std::exception&) {  // entries read before the damage remain usable
  }
}

// Merges changes saved by other programs.
void Cache::ReadIndex() {
  const auto files = HttpLibraryManager::FileSystem();
  if (!files->FileExists(indexPath)) return;
  const auto file = files->OpenFile(indexPath, FileOpenMode::OpenRead);
  BinaryReader reader(*file);
  const int version = reader.ReadInt32();
  // Returning instead of throwing lets Load go on to DeleteUnusedFiles.
  if (version == 1) return;  // its files had different names
  if (version != IndexVersion) throw engine::FormatError("unknown version of the index");
  const std::uint64_t saving = reader.ReadUInt64();
  // The same number means that nobody has saved since we last read or wrote the index, so there is
  // nothing to merge.
  if (std::exchange(lastSaving, saving) == saving) return;
  std::erase_if(entries, [&](const auto& own) {  // deleted by others
    const bool isGone = !files->FileExists(PathOf(*own.second));
    if (isGone) usedIndexes.erase(own.second->FileIndex);
    return isGone;
  });
  for (std::int32_t count = reader.ReadInt32(); count > 0; --count) {
    const std::string key = reader.ReadText();
    const EntryPtr entry = CacheEntry::ReadFrom(Uri(key), reader);
    if (KeyOf(entry->Uri) == key) Adopt(entry);
  }
}

// Adds an entry, unless ours is at least as new.
void Cache::Adopt(const EntryPtr& entry) {
  const bool isCounted = entry->FileIndex >> CountBits == 0;  // from an older version, where files could be overwritten
  const EntryPtr own = Find(entry->Uri);
  if (isCounted || entry->BodyLength < 0 || (own && own->Received >= entry->Received)) return;
  // An index may still list responses whose files have been deleted since, by us or by another
  // program.
  if (!HttpLibraryManager::FileSystem()->FileExists(PathOf(*entry))) return;
  if (own && own->FileIndex != entry->FileIndex) DeleteFile(*own);
  // A number already in use is accepted only if it belongs to our older entry for the same
  // address, which is then replaced. Otherwise two entries would share a file, and removing one
  // would delete the other's body.
  const bool isNew = usedIndexes.insert(entry->FileIndex).second;
  if (!isNew && !(own && own->FileIndex == entry->FileIndex))
    throw engine::FormatError("two responses have the same file");
  entries[KeyOf(entry->Uri)] = entry;
}

// New files are kept, because another program may still be writing them.
void Cache::DeleteUnusedFiles(bool evenNewOnes) {
  const auto files = HttpLibraryManager::FileSystem();
  for (const std::string& path : files->ListFiles(folder)) {
    const std::string_view name = std::string_view(path).substr(path.rfind('/') + 1);
    std::uint64_t index = 0;
    const auto [end, error] = std::from_chars(name.data(), name.data() + name.size(), index, 16);
    const bool isOurs = error == std::errc() && end == name.data() + name.size();
    // If the current hour is 480000, numbers from hours 479999 and 480000 are new, and one from
    // 479998 is not.
    const bool isNew = HourNow() - (index >> CountBits) <= 1;
    if (isOurs && (usedIndexes.contains(index) || (isNew && !evenNewOnes))) continue;
    try {
      files->DeleteFile(path);
    } catch (const std::exception&) {
    }
  }
}

// Saving is delayed, so that no response waits for the disk. The larger the index, the longer the delay and the more
// responses are saved together.
void Cache::SaveSoon() {
  // One save serves the changes made until it starts; SaveIndex then clears the flag.
  if (std::exchange(isSaveDue, true)) return;
  // In microseconds: 0.1 s for up to 1000 entries, 0.3 s for 3000, and 0.5 s from 5000 on.
  const std::chrono::microseconds pause(100 * std::clamp<std::size_t>(entries.size(), 1000, 5000));
  ThreadPool::Run([pause] {
    std::this_thread::sleep_for(pause);
    SaveIndex();
  });
}

// Call without holding the lock.
void SaveIndex() {
  Cache& cache = TheCache();
  const std::lock_guard order(cache.saving);
  std::string folder;
  {
    const std::lock_guard guard(cache.lock);
    // Cleared before the index is composed, so that a change made after that schedules another
    // save.
    cache.isSaveDue = false;
    if (!cache.isLoaded || !cache.IsReady()) return;
    folder = cache.folder;
  }
  try {
    const auto files = HttpLibraryManager::FileSystem();
    files->CreateDirectory(folder);  // it may have been deleted in the meantime
    // Held from the merge in WriteIndex until the file is replaced. Otherwise another program
    // could save in between, and its changes would be lost.
    const auto alone = files->LockFolder(folder);
    // The index is composed in memory under the lock and written after its release, so other
    // threads do not wait for that write.
    PooledMemoryStream index;
    std::string path;
    {
      const std::lock_guard guard(cache.lock);
      path = cache.indexPath;
      cache.WriteIndex(index);
    }
    files->Save(path, [&](Stream& file) { file.Write(index.Content()); });
  } catch (const std::exception&) {
    Warn("the index was not saved");
  }
}

void Cache::WriteIndex(Stream& stream) {
  try {
    ReadIndex();
  } catch (const std::exception&) {  // ours replaces a damaged one
  }
  lastSaving = NewNumber();
  BinaryWriter writer(stream);
  writer.WriteInt32(IndexVersion);
  writer.WriteUInt64(lastSaving);
  writer.WriteInt32(static_cast<std::int32_t>(entries.size()));
  for (const auto& [key, entry] : entries) {
    writer.WriteText(key);  // without any password from the URI
    entry->SaveTo(writer);
  }
}

void Cache::Clear() {
  // Numbers of responses still being written are forgotten too, so their files are deleted as
  // unused. The new generation keeps their writers from entering them later.
  entries.clear();
  usedIndexes.clear();
  ++generation;
  try {
    DeleteUnusedFiles(true);
  } catch (const std::exception&) {
    Warn("the cache was not cleared");
  }
  SaveSoon();
}

void Cache::Maintain(const CacheMaintenanceParams& params) {
  std::vector<EntryPtr> all;
  for (const auto& [key, entry] : entries) all.push_back(entry);
  std::ranges::stable_sort(all, {}, [](const EntryPtr& entry) { return entry->LastAccess; });

  std::uint64_t size = Size();
  auto oldest = all.begin();
  const auto removeOldest = [&] {
    size -= static_cast<std::uint64_t>((*oldest)->BodyLength);
    Remove((*oldest++)->Uri);
  };
  const engine::DateTime limit = engine::Clock::UtcNow() - params.DeleteOlder;
  while (oldest != all.end() && (*oldest)->LastAccess < limit) removeOldest();
  // Once the limit is exceeded, removal goes on until the size is below it. With a limit of 100
  // and bodies of 30, 40 and 60, oldest first, the size falls from 130 to 100 and then to 60. A
  // size of exactly 100 at the start is left alone.
  if (size > params.MaxCacheSize) {
    while (oldest != all.end() && size >= params.MaxCacheSize) removeOldest();
  }
  SaveSoon();
}

}  // namespace

CacheWriter::CacheWriter(EntryPtr entry, std::unique_ptr<Stream> stream, std::uint64_t generation)
    : _entry(std::move(entry)), _stream(std::move(stream)), _generation(generation) {}

CacheWriter::~CacheWriter() { GiveUp(); }

// A failure ends only the copy for the cache, not the response being received: GiveUp leaves
// `_stream` null, which turns later calls into no-ops.
void CacheWriter::Write(ByteView data) {
  if (!_stream) return;
  try {
    _length += static_cast<std::int64_t>(data.size());
    // The entry holds the length as a 32-bit number.
    if (_length > INT32_MAX) throw engine::NotSupportedError("the response is too long for the cache");
    _stream->Write(data);
  } catch (const std::exception&) {
    Warn(_entry->Uri.Origin());
    GiveUp();
  }
}

void CacheWriter::Finish() {
  if (!_stream) return;
  try {
    // Closing may still write the last bytes and fail, so it comes before the response is entered.
    _stream->Dispose();
  } catch (const std::exception&) {
    Warn(_entry->Uri.Origin());
    return GiveUp();
  }
  _stream.reset();

  Cache& cache = TheCache();
  const std::lock_guard guard(cache.lock);
  if (_generation != cache.generation) return;
  // Until here, the previous response for this address stayed available. Now its file is deleted
  // and the complete new one takes its place.
  cache.Remove(_entry->Uri);
  _entry->BodyLength = static_cast<std::int32_t>(_length);
  cache.entries[KeyOf(_entry->Uri)] = _entry;
  cache.SaveSoon();
}

// Takes `lock`, so it must not be called while holding it. The file is closed before it is
// deleted. After a successful Finish, `_stream` is null and the destructor's call does nothing.
void CacheWriter::GiveUp() {
  if (!_stream) return;
  _stream.reset();
  Cache& cache = TheCache();
  const std::lock_guard guard(cache.lock);
  if (_generation == cache.generation) cache.DeleteFile(*_entry);
}

bool ResponseCache::IsSupported() {
  Cache& cache = TheCache();
  const std::lock_guard guard(cache.lock);
  return cache.IsReady();
}

void ResponseCache::CheckSetup() { IsSupported(); }

void ResponseCache::SaveLibrary() { SaveIndex(); }

bool ResponseCache::IsCacheable(HttpMethod method, const HttpResponse& response) {
  if (method != HttpMethod::Get || response.StatusCode < 200 || response.StatusCode >= 400) return false;
  for (const char* name : {"cache-control", "pragma"}) {
    const auto* values = response.GetHeaderValues(name);
    if (!values) continue;
    for (const std::string& value : *values) {
      const std::string text = HttpExtensions::ToLower(value);
      if (text.find("no-store") != text.npos || text.find("no-cache") != text.npos) return false;
    }
  }
  // A part of a body must not be served later as the whole.
  if (response.HasHeader("content-range")) return false;
  CacheEntry entry(Uri(), 0);
  entry.SetUpCachingValues(response);
  return entry.CanBeUsedAgain();  // otherwise it would only fill the disk, possibly with secrets
}

void ResponseCache::SetHeaders(HttpRequest& request) {
  // The caller's validators could bring a 304 answer for a response that is not stored here. For
  // the same reason, ours are set only if the file still exists: without it, a 304 would leave the
  // request with no body.
  request.RemoveHeader("If-None-Match");
  request.RemoveHeader("If-Modified-Since");
  Cache& cache = TheCache();
  const std::lock_guard guard(cache.lock);
  if (!cache.IsReady()) return;
  const EntryPtr entry = cache.Find(request.GetUri());
  if (entry && HttpLibraryManager::FileSystem()->FileExists(cache.PathOf(*entry))) {
    entry->SetUpRevalidationHeaders(request);
  }
}

namespace {

std::optional<ResponseCache::StoredAnswer> OpenAnswer(const Uri& uri, bool mustBeFresh) {
  Cache& cache = TheCache();
  const std::lock_guard guard(cache.lock);
  if (!cache.IsReady()) return std::nullopt;
  const EntryPtr entry = cache.Find(uri);
  if (!entry || (mustBeFresh && !entry->WillExpireInTheFuture())) return std::nullopt;
  try {
    // Opened under the lock, so that no other thread of this program removes the file between
    // lookup and opening. The caller gets a copy of the entry, which it can read without the lock.
    std::shared_ptr<Stream> stream =
        HttpLibraryManager::FileSystem()->OpenFile(cache.PathOf(*entry), FileOpenMode::OpenRead);
    entry->LastAccess = engine::Clock::UtcNow();
    return ResponseCache::StoredAnswer{std::make_shared<CacheEntry>(*entry), std::move(stream)};
  } catch (const std::exception&) {
    cache.Remove(uri);
    return std::nullopt;
  }
}

}  // namespace

bool ResponseCache::MayHave(const Uri& uri) {
  Cache& cache = TheCache();
  const std::unique_lock guard(cache.lock, std::try_to_lock);
  // Does not wait: a busy lock counts as yes, so the caller must be prepared for Open to return
  // nothing.
  return !guard || (cache.IsReady() && cache.Find(uri));
}

std::optional<ResponseCache::StoredAnswer> ResponseCache::OpenFresh(const Uri& uri) { return OpenAnswer(uri, true); }
std::optional<ResponseCache::StoredAnswer> ResponseCache::Open(const Uri& uri) { return OpenAnswer(uri, false); }

void ResponseCache::Refresh(const Uri& uri, const HttpResponse& notModified) {
  Cache& cache = TheCache();
  const std::lock_guard guard(cache.lock);
  if (const EntryPtr entry = cache.Find(uri)) entry->Refresh(notModified);
}

// Call once per stored response, since the header is gone afterwards. A missing header stands for
// the empty string. If AskerOf returns nothing, the comparison fails and the response is not used.
bool ResponseCache::IsMeantFor(HttpRequest& request, HttpResponse& stored) {
  const std::string* const asker = stored.GetFirstHeaderValue(AskerHeader);
  const bool isSame = request.Work().AskerOf(stored) == (asker ? *asker : "");
  stored.Headers.Remove(AskerHeader);
  return isSame;
}

// Does not ask IsCacheable; that is left to the caller. An empty body is not stored.
void ResponseCache::Store(HttpRequest& request, const HttpResponse& response) {
  if (response.Data.empty()) return;
  const auto writer = PrepareStreamed(request, response);
  if (!writer) return;
  writer->Write(response.Data);
  writer->Finish();
}

// Returns null if the response cannot be shared, the cache is unavailable or the file cannot be
// started; the response itself is not affected. The lock is held to reserve the number, but not
// while the headers are written.
std::unique_ptr<CacheWriter> ResponseCache::PrepareStreamed(HttpRequest& request, const HttpResponse& response) {
  const Uri& uri = request.GetUri();
  const auto asker = request.Work().AskerOf(response);
  if (!asker) return nullptr;
  Cache& cache = TheCache();
  EntryPtr entry;
  std::string path;
  std::uint64_t generation;
  {
    const std::lock_guard guard(cache.lock);
    if (!cache.IsReady()) return nullptr;
    // NextIndex marks the number as used, which keeps DeleteUnusedFiles away from the file before
    // Finish enters it.
    entry = std::make_shared<CacheEntry>(uri, cache.NextIndex());
    path = cache.PathOf(*entry);
    generation = cache.generation;
  }
  entry->SetUpCachingValues(response);

  std::unique_ptr<Stream> stream;
  try {
    if (path.size() > MaxPathLength) throw engine::IoError("the path of the cache folder is too long");
    const auto files = HttpLibraryManager::FileSystem();
    files->CreateDirectory(path.substr(0, path.rfind('/')));
    stream = files->OpenFile(path, FileOpenMode::Create);
    HttpExtensions::WriteLine(*stream, fmt::format("HTTP/1.1 {} {}", response.StatusCode, response.Message));
    for (const auto& [name, values] : response.Headers) {
      // A header of our private name sent by the server must not pass for ours, which is written
      // after the loop.
      if (name == "set-cookie" || name == AskerHeader) continue;  // the jar decides which cookies are written to disk
      for (const std::string& value : values) HttpExtensions::WriteLine(*stream, name + ": " + value);
    }
    if (!asker->empty()) HttpExtensions::WriteLine(*stream, std::string(AskerHeader) + ": " + *asker);
    HttpExtensions::WriteLine(*stream, "");
  } catch (const std::exception&) {
    Warn(uri.Origin());
    const std::lock_guard guard(cache.lock);
    if (generation == cache.generation) cache.DeleteFile(*entry);
    return nullptr;
  }
  return std::make_unique<CacheWriter>(std::move(entry), std::move(stream), generation);
}

void ResponseCache::DeleteEntity(const Uri& uri) {
  Cache& cache = TheCache();
  const std::lock_guard guard(cache.lock);
  if (cache.IsReady()) cache.Remove(uri);
}

void ResponseCache::BeginClear() {
  Cache& cache = TheCache();
  const std::lock_guard guard(cache.lock);
  // A further call does nothing while a clearing is waiting or running.
  if (!cache.IsReady() || std::exchange(cache.isClearing, true)) return;
  ThreadPool::Run([&cache] {
    const std::lock_guard lock(cache.lock);
    cache.Clear();
    cache.isClearing = false;
  });
}

void ResponseCache::BeginMaintenance(const CacheMaintenanceParams& params) {
  Cache& cache = TheCache();
  const std::lock_guard guard(cache.lock);
  if (!cache.IsReady() || std::exchange(cache.isMaintaining, true)) return;
  // Captures a copy of `params`, because the caller's object may be gone when this runs.
  ThreadPool::Run([&cache, params] {
    const std::lock_guard lock(cache.lock);
    cache.Maintain(params);
    cache.isMaintaining = false;
  });
}

int ResponseCache::GetCacheEntityCount() {
  Cache& cache = TheCache();
  const std::lock_guard guard(cache.lock);
  return cache.IsReady() ? static_cast<int>(cache.entries.size()) : 0;
}

std::uint64_t ResponseCache::GetCacheSize() {
  Cache& cache = TheCache();
  const std::lock_guard guard(cache.lock);
  return cache.IsReady() ? cache.Size() : 0;
}

// Locks in the same order as SaveIndex and so waits for a save in progress. The files stay. The
// next IsReady determines the folder again and reloads the index; `lastSaving` is set to 0 so that
// ReadIndex does not take the index for unchanged.
void ResponseCache::Reset() {
  Cache& cache = TheCache();
  const std::lock_guard order(cache.saving);
  const std::lock_guard guard(cache.lock);
  cache.isSupported.reset();
  cache.isLoaded = false;
  cache.entries.clear();
  cache.usedIndexes.clear();
  cache.lastSaving = 0;
  ++cache.generation;
}

}  // namespace net
