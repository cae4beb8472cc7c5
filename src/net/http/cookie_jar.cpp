#include "net/http/cookie_jar.h"

#include <algorithm>
#include <cmath>
#include <mutex>
#include <utility>

#include "engine/base/clock.h"
#include "net/io/binary_record.h"
#include "net/io/http_extensions.h"
#include "net/io/pooled_memory_stream.h"
#include "net/io/settings.h"
#include "net/io/thread_pool.h"

namespace net {
namespace {

using Cookies = CookieJar::Cookies;

// Threads of connections outlive main, so this is never destroyed.
struct Jar {
  std::mutex lock;
  Cookies cookies;
  bool isLoaded = false;
  std::string folder;  // once loaded; threads may save after the settings have gone
  bool isProbed = false;
  bool canPersist = false;
  bool isSaveDue = false;
};
Jar& TheJar() {
  static Jar& jar = *new Jar;
  return jar;
}

std::string FileIn(const std::string& folder) { return folder + "/Library"; }

// All below want the lock to be held.

bool ProbeDisk(Jar& jar) {
  if (std::exchange(jar.isProbed, true)) return jar.canPersist;
  try {
    HttpSettings::FileSystem()->DirectoryExists(HttpSettings::GetRootCacheFolder());
    jar.canPersist = true;
  } catch (const std::exception& error) {
    HttpSettings::GetLogger()->Warning("CookieJar", std::string("cookies are not kept on disk: ") + error.what());
  }
  return jar.canPersist;
}

Cookies::iterator FindSame(Jar& jar, const Cookie& cookie) {
  return std::ranges::find_if(jar.cookies, [&](const auto& stored) { return stored->HasIdentityOf(cookie); });
}

Cookies ReadFile(const std::string& path) {
  const auto files = HttpSettings::FileSystem();
  Cookies cookies;
  if (!files->FileExists(path)) return cookies;
  const auto file = files->OpenFile(path, FileOpenMode::OpenRead);
  BinaryReader reader(*file);
  reader.ReadInt32();  // the version
  for (int left = reader.ReadInt32(); left > 0; --left) cookies.push_back(Cookie::ReadFrom(reader));
  return cookies;
}

void EnsureLoaded(Jar& jar) {
  if (jar.isLoaded || !ProbeDisk(jar)) return;
  jar.isLoaded = true;
  jar.folder = HttpSettings::GetRootCacheFolder() + "/Cookies";
  try {
    Cookies loaded = ReadFile(FileIn(jar.folder));
    std::erase_if(loaded, [&](const auto& cookie) {
      return !cookie->IsUnexpired() || FindSame(jar, *cookie) != jar.cookies.end();
    });
    jar.cookies.insert(jar.cookies.begin(), loaded.begin(), loaded.end());
  } catch (const std::exception& error) {
    HttpSettings::GetLogger()->Warning("CookieJar", std::string("the stored cookies are lost: ") + error.what());
  }
}

// Drops what has expired or was not used for a week, then the longest unused until the rest is small enough.
void Prune(Jar& jar) {
  const engine::DateTime oldest = engine::Clock::UtcNow() - engine::TimeSpan::FromDays(7);
  std::erase_if(jar.cookies,
                [&](const auto& cookie) { return !cookie->IsUnexpired() || cookie->LastAccessTime() < oldest; });

  std::int64_t size = 0;
  for (const auto& cookie : jar.cookies) size += cookie->SessionOnly ? 0 : cookie->EstimateSize();
  if (size <= HttpSettings::CookieJarSizeLimit) return;
  std::ranges::stable_sort(jar.cookies, {}, [](const auto& cookie) { return cookie->LastAccessTime(); });
  auto kept = jar.cookies.begin();
  while (kept != jar.cookies.end() && size > HttpSettings::CookieJarSizeLimit) size -= (*kept++)->EstimateSize();
  jar.cookies.erase(jar.cookies.begin(), kept);
}

void WriteTo(Stream& file, const Jar& jar) {
  const auto isKept = [](const auto& cookie) { return !cookie->SessionOnly; };
  BinaryWriter writer(file);
  writer.WriteInt32(1);  // the version
  writer.WriteInt32(static_cast<std::int32_t>(std::ranges::count_if(jar.cookies, isKept)));
  for (const auto& cookie : jar.cookies) {
    if (isKept(cookie)) cookie->WriteTo(writer);
  }
}

}  // namespace

bool CookieJar::CanPersist() {
  Jar& jar = TheJar();
  const std::lock_guard guard(jar.lock);
  return ProbeDisk(jar);
}

void CookieJar::Load() {
  Jar& jar = TheJar();
  const std::lock_guard guard(jar.lock);
  EnsureLoaded(jar);
}

// Whoever only wants a cookie does not wait for the disk.
void CookieJar::Save() {
  static std::mutex& saving = *new std::mutex;  // older cookies never replace newer ones
  const std::lock_guard order(saving);
  PooledMemoryStream content;
  std::string folder;
  {
    Jar& jar = TheJar();
    const std::lock_guard guard(jar.lock);
    jar.isSaveDue = false;
    Prune(jar);
    if (!jar.isLoaded) return;
    WriteTo(content, jar);
    folder = jar.folder;
  }
  try {
    HttpSettings::FileSystem()->CreateDirectory(folder);
    HttpSettings::FileSystem()->Save(FileIn(folder), [&](Stream& file) { file.Write(content.Content()); });
  } catch (const std::exception& error) {
    HttpSettings::GetLogger()->Warning("CookieJar", std::string("the cookies were not saved: ") + error.what());
  }
}

void CookieJar::SaveSoon() {
  Jar& jar = TheJar();
  const std::lock_guard guard(jar.lock);
  if (!std::exchange(jar.isSaveDue, true)) ThreadPool::Run(Save);
}

Cookies CookieJar::SetFromResponse(const std::vector<std::string>& headers, const Uri& uri) {
  Jar& jar = TheJar();
  const std::lock_guard guard(jar.lock);
  Prune(jar);
  Cookies accepted;
  for (const std::string& header : headers) {
    const std::shared_ptr<Cookie> cookie = Cookie::Parse(header, uri);
    if (!cookie) continue;
    const auto stored = FindSame(jar, *cookie);
    if (cookie->Value.empty() || !cookie->IsUnexpired()) {  // how a server deletes one
      if (stored != jar.cookies.end()) jar.cookies.erase(stored);
      continue;
    }
    if (stored == jar.cookies.end()) {
      jar.cookies.push_back(cookie);
    } else {
      // It keeps its first creation time, from which its age counts: the new age begins only now.
      const double age = (cookie->CreationTime - (*stored)->CreationTime).TotalSeconds();
      if (cookie->MaxAgeSeconds > 0) cookie->MaxAgeSeconds += std::llround(std::max(age, 0.0));
      cookie->CreationTime = (*stored)->CreationTime;
      *stored = cookie;
    }
    accepted.push_back(cookie);
  }
  return accepted;
}

void CookieJar::Set(std::shared_ptr<Cookie> cookie, const Uri& uri) {
  if (cookie->Domain.empty()) cookie->Domain = uri.Host();
  Jar& jar = TheJar();
  const std::lock_guard guard(jar.lock);
  EnsureLoaded(jar);
  const auto stored = FindSame(jar, *cookie);
  stored == jar.cookies.end() ? jar.cookies.push_back(std::move(cookie)) : void(*stored = std::move(cookie));
}

Cookies CookieJar::Get(const Uri& uri) {
  Cookies matching = GetAll();
  std::erase_if(matching, [&](const auto& cookie) { return !cookie->IsUnexpired() || !cookie->IsSentTo(uri); });
  return matching;
}

Cookies CookieJar::GetAll() {
  Jar& jar = TheJar();
  const std::lock_guard guard(jar.lock);
  EnsureLoaded(jar);
  return jar.cookies;
}

void CookieJar::Clear() {
  {
    Jar& jar = TheJar();
    const std::lock_guard guard(jar.lock);
    EnsureLoaded(jar);
    jar.cookies.clear();
  }
  Save();
}

void CookieJar::Reset() {
  Jar& jar = TheJar();
  const std::lock_guard guard(jar.lock);
  jar.cookies.clear();
  jar.isLoaded = jar.isProbed = jar.canPersist = false;
}

}  // namespace net
