// The core of the client library: gives each request a connection or a place in the queue, and advances all requests
// from a periodic update, whose thread also runs their callbacks.
//
//   request->Send();
//   while (request->MoveNext()) HttpLibraryManager::WaitAndUpdate();   // a program without a frame loop
//
// A game calls HttpUpdateDelegator::Update once a frame instead.
#pragma once

#include "net/http/types.h"
#include "net/io/settings.h"
#include "net/io/sync.h"

namespace net {

enum class StatisticsQuery : std::uint8_t { None = 0, Connections = 1, Cache = 2, Cookies = 4 };
constexpr StatisticsQuery operator|(StatisticsQuery a, StatisticsQuery b) {
  return static_cast<StatisticsQuery>(static_cast<int>(a) | static_cast<int>(b));
}

// Values that were not queried stay 0.
struct LibraryStatistics {
  StatisticsQuery Query = StatisticsQuery::None;
  int Connections = 0;
  int ActiveConnections = 0;
  int FreeConnections = 0;
  int RecycledConnections = 0;
  int RequestsInQueue = 0;
  int CacheEntityCount = 0;
  std::uint64_t CacheSize = 0;  // bytes
  int CookieCount = 0;
  std::uint32_t CookieJarSize = 0;
};

class HttpLibraryManager : public HttpSettings {
 public:
  static void SendRequest(const HttpRequestPtr& request);
  static void OnUpdate();
  static void WaitAndUpdate(engine::TimeSpan maxWait = engine::TimeSpan::FromMilliseconds(100));
  static void WakeUp();  // thread-safe; ends the current wait, or the next one
  static void AbortAll(bool allowCallbacks);
  static void OnQuit();
  static void EnsureInitialized();
  static LibraryStatistics GetStatistics(StatisticsQuery query);

  // For custom protocols.
  static ReentrantLock& Locker();  // held while callbacks run

  static void Reset();  // for tests: aborts all requests and restores the initial settings, cookies and cache

 private:
  friend class HttpRequest;

  static std::shared_ptr<HttpConnectionBase> FindConnectionForRequest(const HttpRequest& request);
  static bool RemoveFromQueue(const HttpRequest& request);
};

}  // namespace net
