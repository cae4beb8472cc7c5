#include <gmock/gmock.h>

#include <filesystem>

#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "net/http/cookie_jar.h"
#include "net/io/settings.h"

namespace net {
namespace {

using engine::Clock;
using engine::DateTime;
using engine::TimeSpan;
using testing::ElementsAre;
using testing::IsEmpty;

const Uri Site("https://a.test/a/b?q");

// The cookies sent with a request to `uri`: "a=1; b=2".
std::string Sent(const std::string& uri) {
  std::string text;
  for (const auto& cookie : CookieJar::Get(Uri(uri))) text += (text.empty() ? "" : "; ") + cookie->ToString();
  return text;
}

class CookieTest : public testing::Test {
 protected:
  CookieTest() {
    Clock::Freeze();
    HttpSettings::SetRootCacheFolderProvider([this] { return _folder.string(); });
    CookieJar::Reset();
  }
  ~CookieTest() override {
    std::filesystem::remove_all(_folder);
    CookieJar::Reset();
    HttpSettings::Reset();
    Clock::Unfreeze();
  }

  void Restart() {
    CookieJar::Save();
    CookieJar::Reset();
    CookieJar::Load();
  }

  const std::filesystem::path _folder = std::filesystem::temp_directory_path() / ("cookies" + std::to_string(getpid()));
};

TEST_F(CookieTest, ParsesItsHeader) {
  const auto plain = Cookie::Parse("id=a b, c=d", Site);
  EXPECT_EQ(plain->ToString(), "id=a b, c=d");
  EXPECT_EQ(plain->Domain, "a.test");
  EXPECT_EQ(plain->Path, "/a/b");
  EXPECT_TRUE(plain->SessionOnly);
  EXPECT_EQ(Cookie("id", "42", "/", "a.test").EstimateSize(), 57);

  const auto full = Cookie::Parse(
      " id = 42 ; SameSite=Lax;Expires=Wed, 21 Oct 2065 07:28:00 GMT; PATH=/docs; domain=.A.test; Secure; HttpOnly; "
      "x=y",
      Uri("https://b.a.test/"));
  EXPECT_EQ(full->ToString(), "id=42 ");
  EXPECT_EQ(full->ExpiryTime, DateTime(2065, 10, 21, 7, 28, 0));
  EXPECT_EQ(full->Path, "/docs");
  EXPECT_EQ(full->Domain, "A.test");
  EXPECT_TRUE(full->SecureOnly && full->HttpOnly && !full->SessionOnly);

  EXPECT_EQ(Cookie::Parse("id=42; Path=docs", Site)->Path, "/");
  EXPECT_EQ(Cookie::Parse("id", Site)->ToString(), "id=");
  EXPECT_EQ(Cookie::Parse("id=1; Domain=test", Site)->Domain, "test");
}

TEST_F(CookieTest, IsIgnoredIfItsSiteMayNotSetIt) {
  for (const char* header : {"id=1; Domain=", "id=1; Domain=.", "id=1; Domain=b.test", "id=1; Domain=b.a.test",
                             "id=1; Domain=.test.a", "id=1\r\nX: y"}) {
    EXPECT_EQ(Cookie::Parse(header, Site), nullptr) << header;
  }
  EXPECT_THROW(Cookie("id", "1\r\nX: y"), engine::ArgumentError);
}

TEST_F(CookieTest, ExpiresByItsAgeOrElseByItsDate) {
  const std::pair<const char*, int> secondsToLive[] = {
      {"id=1; Max-Age=60", 60},
      {"id=1; Max-Age=60; Expires=Thu, 01 Jan 1970 00:00:00 GMT", 60},
      {"id=1; Expires=Thu, 01 Jan 2026 12:01:00 GMT", 60},
      {"id=1; Max-Age=0", 0},
      {"id=1; Max-Age=-1; Expires=Wed, 21 Oct 2065 07:28:00 GMT", 0},
      {"id=1; Max-Age=soon", 0},
      {"id=1; Expires=soon", 0},
  };
  for (const auto& [header, seconds] : secondsToLive) {
    Clock::Freeze();
    const auto cookie = Cookie::Parse(header, Site);
    if (seconds > 0) Clock::Advance(TimeSpan::FromSeconds(seconds - 1));
    EXPECT_EQ(cookie->IsUnexpired(), seconds > 0) << header;
    Clock::Advance(TimeSpan::FromSeconds(1));
    EXPECT_FALSE(cookie->IsUnexpired()) << header;
  }
}

TEST_F(CookieTest, IsSentToItsDomainAndPath) {
  CookieJar::SetFromResponse({"a=1; Path=/docs"}, Site);
  CookieJar::Set(std::make_shared<Cookie>("b", "2"), Site);
  EXPECT_EQ(Sent("https://a.test/docs/x"), "a=1; b=2");
  EXPECT_EQ(Sent("https://b.a.test/docsx"), "a=1; b=2");
  EXPECT_EQ(Sent("https://a.test/"), "b=2");
  EXPECT_EQ(Sent("https://xa.test/docs"), "");
  EXPECT_EQ(Sent("https://a.test.c/docs"), "");
}

TEST_F(CookieTest, CannotCoverATopLevelDomainOrNetwork) {
  EXPECT_EQ(Cookie::Parse("id=1; Domain=0.1", Uri("http://127.0.0.1/")), nullptr);
#ifdef CELLARLIGHT_HAS_PSL
  const Uri shop("https://shop.co.uk/");
  for (const char* domain : {"uk", "Co.UK"}) {
    EXPECT_EQ(Cookie::Parse(std::string("id=1; Domain=") + domain, shop), nullptr) << domain;
  }
  CookieJar::SetFromResponse({"a=1; Domain=shop.co.uk"}, shop);
  CookieJar::Set(std::make_shared<Cookie>("b", "2", "/", "co.uk"));  // as stored by older versions
  EXPECT_EQ(Sent("https://www.shop.co.uk/"), "a=1");
#endif
}

TEST_F(CookieTest, IsReplacedInPlaceAndDeletedByTheServer) {
  CookieJar::SetFromResponse({"a=1; Max-Age=60", "b=2"}, Site);
  Clock::Advance(TimeSpan::FromSeconds(50));
  EXPECT_EQ(CookieJar::SetFromResponse({"a=3; Max-Age=60", "c="}, Site).size(), 1);
  EXPECT_EQ(CookieJar::GetAll()[0]->CreationTime, DateTime(2026, 1, 1, 12, 0, 0));

  Clock::Advance(TimeSpan::FromSeconds(50));  // its age was reset
  EXPECT_EQ(Sent("https://a.test/a/b"), "a=3; b=2");
  CookieJar::SetFromResponse({"a=; Max-Age=0", "b=9; Max-Age=0"}, Site);
  EXPECT_EQ(Sent("https://a.test/a/b"), "");
}

TEST_F(CookieTest, OfATlsConnectionIsOnlyChangedOverTls) {
  CookieJar::SetFromResponse({"id=1; Path=/; Secure"}, Site);
  CookieJar::SetFromResponse({"id=2; Path=/", "id=; Path=/"}, Uri("http://a.test/"));
  EXPECT_EQ(Sent("https://a.test/"), "id=1");
}

TEST_F(CookieTest, SurvivesARestartUnlessItIsForTheSession) {
  CookieJar::Load();
  CookieJar::SetFromResponse({"a=é; Max-Age=60; Domain=test; HttpOnly", "b=2", "c=3; Max-Age=10"}, Site);
  Restart();
  Clock::Advance(TimeSpan::FromSeconds(10));
  CookieJar::Reset();
  CookieJar::SetFromResponse({"d=4"}, Site);  // set before the file is read, and kept
  EXPECT_EQ(Sent("https://a.test/a/b"), "a=é; d=4");
  const auto stored = CookieJar::GetAll()[0];
  EXPECT_EQ(stored->Domain, "test");
  EXPECT_EQ(stored->MaxAgeSeconds, 60);
  EXPECT_TRUE(stored->HttpOnly && !stored->SecureOnly && !stored->SessionOnly);

  CookieJar::Clear();
  Restart();
  EXPECT_THAT(CookieJar::GetAll(), IsEmpty());
}

// Two programs share a folder: one saves its cookies after the other has loaded older ones.
TEST_F(CookieTest, SurvivesWhenAnotherProgramSaves) {
  const std::filesystem::path file = _folder / "Cookies" / "Library", first = _folder / "first",
                              second = _folder / "second";
  CookieJar::Load();
  CookieJar::SetFromResponse({"a=1; Max-Age=60", "b=1; Max-Age=60", "c=1; Max-Age=60"}, Site);
  CookieJar::Save();
  std::filesystem::copy(file, first);
  CookieJar::SetFromResponse({"a=", "b=2; Max-Age=60", "c=2; Max-Age=60", "login=2; Max-Age=60"}, Site);
  CookieJar::Save();
  std::filesystem::rename(file, second);

  std::filesystem::rename(first, file);
  CookieJar::Reset();
  CookieJar::Load();
  std::filesystem::rename(second, file);
  CookieJar::SetFromResponse({"c=3; Max-Age=60", "d=3; Max-Age=60"}, Site);
  CookieJar::Save();
  EXPECT_EQ(Sent("https://a.test/a/b"), "b=2; c=3; d=3; login=2");
  Restart();
  EXPECT_EQ(Sent("https://a.test/a/b"), "b=2; c=3; d=3; login=2");
  EXPECT_EQ(std::filesystem::status(file).permissions(),
            std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
}

TEST_F(CookieTest, IsNotSavedWhenBrowsingInPrivate) {
  HttpSettings::PrivateBrowsing = true;
  CookieJar::Load();
  CookieJar::SetFromResponse({"a=1; Max-Age=60"}, Site);
  Restart();
  EXPECT_THAT(CookieJar::GetAll(), IsEmpty());

  HttpSettings::PrivateBrowsing = false;
  CookieJar::SetFromResponse({"login=1; Max-Age=60"}, Site);
  Restart();
  HttpSettings::PrivateBrowsing = true;
  EXPECT_EQ(Sent("https://a.test/a/b"), "login=1");
  CookieJar::SetFromResponse({"login=2; Max-Age=60"}, Site);
  EXPECT_EQ(Sent("https://a.test/a/b"), "login=2");
  Restart();
  EXPECT_EQ(Sent("https://a.test/a/b"), "login=1") << "the login from before stays on the disk";
}

TEST_F(CookieTest, IsDeletedAfterAWeekUnused) {
  CookieJar::SetFromResponse({"old=1", "used=2"}, Site);
  Clock::Advance(TimeSpan::FromDays(8));
  CookieJar::GetAll()[1]->SetLastAccessTime(Clock::UtcNow());
  CookieJar::SetFromResponse({}, Site);
  EXPECT_EQ(Sent("https://a.test/a/b"), "used=2");
}

TEST_F(CookieTest, MakesRoomForNewerOnes) {
  HttpSettings::CookieJarSizeLimit = 100;
  const Uri root("https://a.test/");
  for (const char* header : {"i1=42; Max-Age=60", "i2=42; Max-Age=60", "i3=42; Max-Age=60"}) {  // 57 bytes each
    CookieJar::SetFromResponse({header}, root);
    Clock::Advance(TimeSpan::FromSeconds(1));
  }
  CookieJar::Save();
  EXPECT_EQ(Sent("https://a.test/"), "i3=42");
}

TEST_F(CookieTest, TruncatedFilesCountAsEmptyAndAreOnlyReplacedAfterLoading) {
  CookieJar::Load();
  CookieJar::SetFromResponse({"a=1; Max-Age=60", "b=1; Max-Age=60"}, Site);
  CookieJar::Save();
  std::filesystem::path file;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(_folder)) file = entry.path();
  const auto size = std::filesystem::file_size(file);

  CookieJar::Reset();
  CookieJar::Save();  // nothing is loaded yet, so the file is kept
  EXPECT_EQ(std::filesystem::file_size(file), size);

  std::filesystem::resize_file(file, size - 1);
  const engine::LogCapture log;
  HttpSettings::GetLogger()->SetLevel(LogLevel::Warning);  // release builds only log errors by default
  CookieJar::Load();
  EXPECT_EQ(log.Count(engine::LogLevel::Warning), 1);
  EXPECT_THAT(CookieJar::GetAll(), IsEmpty());
}

}  // namespace
}  // namespace net
