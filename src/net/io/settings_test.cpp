/*
 * Checks limits, defaults and fallbacks of the global settings. They are shared by the whole
 * process, so tests that change them call Reset before they end.
 */
#include "net/io/settings.h"

#include <gmock/gmock.h>

#include "engine/base/errors.h"
#include "engine/base/log.h"

namespace net {
namespace {

TEST(HttpSettings, RejectALimitOfNoConnections) {
  EXPECT_THROW(HttpSettings::SetMaxConnectionsPerServer(0), engine::OutOfRangeError);
  EXPECT_EQ(HttpSettings::MaxConnectionsPerServer(), 4);
}

TEST(HttpSettings, CanBeReset) {
  HttpSettings::ConnectTimeout = engine::TimeSpan::FromSeconds(1);
  HttpSettings::SetLogger(nullptr);
  EXPECT_EQ(HttpSettings::GetLogger()->Level(), LogLevel::None);
  // The silent replacement is created once and then kept, so both calls return the same object.
  EXPECT_EQ(HttpSettings::GetLogger(), HttpSettings::GetLogger());
  HttpSettings::Reset();
  EXPECT_EQ(engine::TimeSpan(HttpSettings::ConnectTimeout), engine::TimeSpan::FromSeconds(20));
  EXPECT_NE(HttpSettings::GetLogger()->Level(), LogLevel::None);
}

TEST(HttpSettings, KeepFilesInAFolderOfTheProgramByDefault) {
  const std::string own = HttpSettings::GetRootCacheFolder();
  // The last part of the path is the name of the running test program.
  EXPECT_THAT(own, testing::EndsWith("/net_io_test"));
  HttpSettings::SetRootCacheFolderProvider([] { return std::string("/elsewhere"); });
  EXPECT_EQ(HttpSettings::GetRootCacheFolder(), "/elsewhere");

  engine::LogCapture log;
  // A failing provider must lead back to the default folder and leave its error text in the log.
  HttpSettings::SetRootCacheFolderProvider([]() -> std::string { throw engine::IoError("no card"); });
  EXPECT_EQ(HttpSettings::GetRootCacheFolder(), own);
  EXPECT_THAT(log.Texts(), testing::ElementsAre(testing::HasSubstr("no card")));
  HttpSettings::Reset();
}

}  // namespace
}  // namespace net
