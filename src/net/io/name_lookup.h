// Looks up the addresses of a host. The system call cannot be cancelled, so it runs on another thread and may outlive
// its callers. Concurrent lookups of the same host share one result.
//
//   const auto lookup = NameLookup::Start("server.test");
//   if (lookup->Wait(limit, isAborted)) Connect(lookup->Addresses());
#pragma once

#include <array>
#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <exception>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/date_time.h"

namespace net {

struct IpAddress {
  std::array<std::uint8_t, 16> bytes = {};
  bool isV6 = false;

  static std::optional<IpAddress> TryParse(std::string_view text);
  bool IsAny() const { return bytes == std::array<std::uint8_t, 16>{}; }
  std::string ToString() const;
};

class NameLookup {
 public:
  static std::shared_ptr<NameLookup> Start(const std::string& host);

  bool Wait(engine::TimeSpan limit, const std::atomic<bool>& isAborted);  // false: timed out or aborted; 0: no limit
  void WakeUp();                                                          // makes waiting threads check isAborted
  const std::vector<IpAddress>& Addresses() const;                        // once done; throws if the lookup failed

 private:
  static void Run();

  std::string _host;
  std::mutex _lock;
  std::condition_variable _changed;
  bool _isDone = false;
  std::vector<IpAddress> _addresses;
  std::exception_ptr _error;
};

}  // namespace net
