// Looks up the addresses of a host. The system gives no way to end that, so it runs elsewhere and may finish when
// nobody waits any more. Whoever asks for the same host meanwhile shares the answer.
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

  bool Wait(engine::TimeSpan limit, const std::atomic<bool>& isAborted);  // false: no answer in time; 0: no limit
  void WakeUp();                                                          // whoever waits looks whether he is aborted
  const std::vector<IpAddress>& Addresses() const;  // after the answer; or throws why there are none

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
