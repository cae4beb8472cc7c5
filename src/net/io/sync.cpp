/*
 * Combines a flag, which remembers a signal until a wait consumes it, with an eventfd, which can
 * end a poll on sockets. Set and Interrupt write to the eventfd only if a thread is waiting, which
 * saves a system call otherwise.
 */
#include "net/io/sync.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cmath>

#include "engine/base/errors.h"

namespace net {

NewsWait::NewsWait() : _alarm(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {
  if (_alarm < 0) throw engine::SocketError("too many open files", errno);
}

NewsWait::~NewsWait() { close(_alarm); }

void NewsWait::Set() {
  // Repeated signals before the next wait count as one.
  if (!_isSet.exchange(true)) Interrupt();
}

void NewsWait::Interrupt() {
  if (_waiters > 0) eventfd_write(_alarm, 1);
}

void NewsWait::Wait(const std::function<std::vector<int>()>& getSockets, engine::TimeSpan limit) {
  ++_waiters;  // before reading _isSet: Set does these in reverse order, so no signal is missed
  std::vector<pollfd> waited = {{_alarm, POLLIN, 0}};
  // Read after _waiters was raised: a socket change followed by Interrupt is either seen here or
  // ends the poll.
  for (const int socket : getSockets()) waited.push_back({socket, POLLIN, 0});
  if (waited.size() == 1) SpinUntil([this] { return _isSet.load(); }, std::chrono::microseconds(100));
  // Rounds up: 0.4 ms becomes 1, as 0 would return at once and make callers loop. The cap of 1e9
  // fits an int.
  const int milliseconds = static_cast<int>(std::ceil(std::clamp(limit.TotalMilliseconds(), 0.0, 1e9)));
  poll(waited.data(), waited.size(), _isSet ? 0 : milliseconds);
  --_waiters;
  eventfd_t count;
  // Empties the eventfd, which would otherwise end the next poll at once.
  if (waited[0].revents != 0) eventfd_read(_alarm, &count);
  _isSet = false;
}

}  // namespace net
