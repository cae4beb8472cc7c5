#include "net/http/cookie_jar.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <mutex>
#include <optional>
#include <string_view>
#include <tuple>
#include <utility>

#include "engine/base/clock.h"
#include "net/http/protocol_factory.h"
#include "net/io/binary_record.h"
#include "net/io/http_extensions.h"
#include "net/io/settings.h"
#include "net/io/thread_pool.h"

namespace net {
namespace {

using Cookies = CookieJar::Cookies;

// Never destroyed: connection threads outlive main.
struct Jar {
  std::mutex saving;  // locked before `lock`, so that older cookies never replace newer ones
  std::mutex lock;
  Cookies cookies;
  bool isLoaded = false;
  std::string folder;  // set on loading, because threads may save after the settings were reset
  Cookies stored;      // the contents of the file when last read or written
  bool isCleared = false;
  bool isProbed = false;
  bool canPersist = false;
  bool isSaveDue = false;
};
Jar& TheJar() {
  static Jar& jar = *new Jar;
  return jar;
}

std::string FileIn(const std::string& folder) { return folder + "/Library"; }

// The functions below require the lock.

bool ProbeDisk(Jar& jar) {
  if (std::exchange(jar.isProbed, true)) return jar.canPersist;
  try {
    HttpSettings::FileSystem()->DirectoryExists(HttpSettings::GetRootCacheFolder());
    jar.canPersist = true;
  } catch (const std::exception& error) {
    HttpSettings::GetLogger()->Warning("CookieJar", std::string("cookies will not be saved: ") + error.what());
  }
  return jar.canPersist;
}

Cookies::iterator FindSame(Cookies& cookies, const Cookie& cookie) {
  return std::ranges::find_if(cookies, [&](const auto& stored) { return stored->HasIdentityOf(cookie); });
}

Cookies ReadFile(const std::string& path) {
  const auto files = HttpSettings::FileSystem();
  Cookies cookies;
  if (!files->FileExists(path)) return cookies;
  const auto file = files->OpenFile(path, FileOpenMode::OpenRead);
  BinaryReader reader(*file);
  reader.ReadInt32();  // version
  for (int left = reader.ReadInt32(); left > 0; --left) cookies.push_back(Cookie::ReadFrom(reader));
  return cookies;
}

void EnsureLoaded(Jar& jar) {
  if (jar.isLoaded || !ProbeDisk(jar)) return;
  jar.isLoaded = true;
  jar.folder = HttpSettings::GetRootCacheFolder() + "/Cookies";
  try {
    Cookies loaded = jar.stored = ReadFile(FileIn(jar.folder));
    std::erase_if(loaded, [&](const auto& cookie) {
      return !cookie->IsUnexpired() || FindSame(jar.cookies, *cookie) != jar.cookies.end();
    });
    jar.cookies.insert(jar.cookies.begin(), loaded.begin(), loaded.end());
  } catch (const std::exception& error) {
    HttpSettings::GetLogger()->Warning("CookieJar", std::string("the saved cookies cannot be read: ") + error.what());
  }
}

using Identity = std::tuple<std::string_view, std::string_view, std::string_view>;
Identity IdentityOf(const Cookie& cookie) { return {cookie.Name, cookie.Domain, cookie.Path}; }

// For fast lookups, because a site may set thousands of cookies.
struct CookieIndex : std::map<Identity, std::shared_ptr<Cookie>> {
  explicit CookieIndex(const Cookies& cookies) {
    for (const auto& cookie : cookies) emplace(IdentityOf(*cookie), cookie);
  }
  std::shared_ptr<Cookie> Find(const Cookie& cookie) const {
    const auto found = find(IdentityOf(cookie));
    return found == end() ? nullptr : found->second;
  }
};

// Other programs may share the file. Merges their changes, except to cookies that this program has also changed.
void TakeInOthers(Jar& jar, const Cookies& theirs) {
  const CookieIndex before(jar.stored);
  CookieIndex now(theirs);
  Cookies merged;
  for (const auto& own : jar.cookies) {
    const auto stored = before.Find(*own);
    const auto other = now.Find(*own);
    const bool isUntouched = own == stored;
    if (isUntouched && !other) continue;  // another program has deleted it
    const bool isReplaced = isUntouched && !other->IsCopyOf(*stored);
    if (other) own->SetLastAccessTime(std::max(own->LastAccessTime(), other->LastAccessTime()));
    merged.push_back(isReplaced ? other : own);
    now.erase(IdentityOf(*own));
  }
  for (const auto& other : theirs) {
    const auto stored = before.Find(*other);
    const bool wasDeletedHere = stored && other->IsCopyOf(*stored);
    if (now.erase(IdentityOf(*other)) && !wasDeletedHere) merged.push_back(other);
  }
  jar.cookies = std::move(merged);
}

// Drops cookies that have expired or were not used for a week, then the least recently used until the rest fits the
// limit.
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

void WriteTo(Stream& file, const Cookies& cookies) {
  BinaryWriter writer(file);
  writer.WriteInt32(1);  // version
  writer.WriteInt32(static_cast<std::int32_t>(cookies.size()));
  for (const auto& cookie : cookies) cookie->WriteTo(writer);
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

// The jar is not locked during file access, so that reading cookies never waits for the disk.
void CookieJar::Save() {
  Jar& jar = TheJar();
  const std::lock_guard order(jar.saving);
  std::string folder;
  {
    const std::lock_guard guard(jar.lock);
    jar.isSaveDue = false;
    Prune(jar);
    if (!jar.isLoaded) return;
    folder = jar.folder;
  }
  try {
    const auto files = HttpSettings::FileSystem();
    files->CreateDirectory(folder);
    const auto alone = files->LockFolder(folder);
    std::optional<Cookies> theirs;
    try {
      if (files->FileExists(FileIn(folder))) theirs = ReadFile(FileIn(folder));
    } catch (const std::exception&) {  // our cookies replace a damaged file
    }
    Cookies kept;
    {
      const std::lock_guard guard(jar.lock);
      if (theirs && !jar.isCleared) TakeInOthers(jar, *theirs);
      Prune(jar);
      const CookieIndex before(theirs && !jar.isCleared && HttpSettings::PrivateBrowsing ? *theirs : Cookies());
      for (const auto& cookie : jar.cookies) {
        const auto lasting = cookie->SessionOnly ? before.Find(*cookie) : cookie;
        if (lasting) kept.push_back(lasting);
      }
    }
    files->Save(FileIn(folder), [&](Stream& file) { WriteTo(file, kept); });
    const std::lock_guard guard(jar.lock);
    jar.stored = std::move(kept);
    jar.isCleared = false;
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
    const auto stored = FindSame(jar.cookies, *cookie);
    // Without TLS, an attacker on the network could forge this header and replace a login.
    const bool isProtected = stored != jar.cookies.end() && (*stored)->SecureOnly;
    if (isProtected && !ProtocolFactory::IsSecureScheme(uri)) continue;
    if (cookie->Value.empty() || !cookie->IsUnexpired()) {  // this is how servers delete cookies
      if (stored != jar.cookies.end()) jar.cookies.erase(stored);
      continue;
    }
    if (stored == jar.cookies.end()) {
      jar.cookies.push_back(cookie);
    } else {
      // The cookie keeps its original creation time. MaxAge counts from then, so it is extended by the time since.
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
  const auto stored = FindSame(jar.cookies, *cookie);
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
    jar.isCleared = true;
  }
  Save();
}

void CookieJar::Reset() {
  Jar& jar = TheJar();
  const std::lock_guard order(jar.saving);
  const std::lock_guard guard(jar.lock);
  jar.cookies.clear();
  jar.stored.clear();
  jar.isLoaded = jar.isProbed = jar.canPersist = jar.isCleared = false;
}

}  // namespace net
