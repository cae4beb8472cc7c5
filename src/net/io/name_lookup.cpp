/*
 * Resolves host names on a limited number of pool threads and shares each running lookup among its
 * callers. Start either joins a lookup in progress or queues a new one, and Run takes lookups from
 * the queue until it is empty. Callers block in Wait and then read Addresses. The lock in Lookups
 * guards the map, the queue and the count of runners; each NameLookup has its own lock for its
 * result. Where both are needed, the shared one is taken first.
 */
#include "net/io/name_lookup.h"

#include <arpa/inet.h>
#include <fmt/format.h>
#include <netdb.h>
#include <netinet/in.h>

#include <algorithm>
#include <chrono>
#include <cstring>
#include <deque>
#include <map>

#include "engine/base/errors.h"
#include "net/io/thread_pool.h"

namespace net {
namespace {

// If name servers do not respond, each lookup takes half a minute while new ones keep arriving.
constexpr int MaxAtOnce = 256;

// Holds only weak pointers, so a queued lookup disappears once its last caller lets go of it.
struct Lookups {
  std::mutex lock;
  std::map<std::string, std::weak_ptr<NameLookup>> current;  // in progress
  std::deque<std::weak_ptr<NameLookup>> waiting;
  int running = 0;
};

// Never destroyed: its threads outlive main.
Lookups& TheLookups() {
  static auto* lookups = new Lookups;
  return *lookups;
}

std::string Reason(int code) {
  if (code == EAI_NONAME) return "no such host";
  if (code == EAI_AGAIN) return "no name server responds";
  return gai_strerror(code);
}

std::vector<IpAddress> LookUp(const std::string& host) {
  addrinfo hints = {};
  // Without a socket type, getaddrinfo would list the same address once for each type. The family
  // stays unspecified, so both IPv4 and IPv6 are found.
  hints.ai_socktype = SOCK_STREAM;
  addrinfo* found = nullptr;
  if (const int code = getaddrinfo(host.c_str(), nullptr, &hints, &found); code != 0) {
    throw engine::SocketError(fmt::format("host \"{}\": {}", host, Reason(code)), code);
  }
  // Keeps the head of the list for freeing, since the loop below moves the other pointer along.
  const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> owner(found, freeaddrinfo);

  std::vector<IpAddress> addresses;
  for (; found; found = found->ai_next) {
    IpAddress address;
    if (found->ai_family == AF_INET6) {
      address.isV6 = true;
      std::memcpy(address.bytes.data(), &reinterpret_cast<sockaddr_in6*>(found->ai_addr)->sin6_addr, 16);
    } else if (found->ai_family == AF_INET) {
      std::memcpy(address.bytes.data(), &reinterpret_cast<sockaddr_in*>(found->ai_addr)->sin_addr, 4);
    } else {
      continue;
    }
    addresses.push_back(address);
  }
  return addresses;
}

}  // namespace

std::optional<IpAddress> IpAddress::TryParse(std::string_view text) {
  if (text.starts_with('[') && text.ends_with(']')) text = text.substr(1, text.size() - 2);
  const std::string terminated(text);
  // inet_pton stops at the first zero character and would accept a text that merely begins with an
  // address.
  if (terminated.find('\0') != std::string::npos) return {};
  IpAddress address;
  address.isV6 = text.find(':') != std::string_view::npos;
  if (inet_pton(address.isV6 ? AF_INET6 : AF_INET, terminated.c_str(), address.bytes.data()) != 1) return {};
  return address;
}

std::string IpAddress::ToString() const {
  char text[INET6_ADDRSTRLEN];
  return inet_ntop(isV6 ? AF_INET6 : AF_INET, bytes.data(), text, sizeof text);
}

std::shared_ptr<NameLookup> NameLookup::Start(const std::string& host) {
  Lookups& lookups = TheLookups();
  std::unique_lock guard(lookups.lock);
  std::weak_ptr<NameLookup>& current = lookups.current[host];
  if (auto shared = current.lock()) return shared;
  const auto lookup = std::make_shared<NameLookup>();
  lookup->_host = host;
  current = lookup;
  lookups.waiting.push_back(lookup);
  // The queue is not lost at the limit: the runners check it again after each lookup.
  if (lookups.running == MaxAtOnce) return lookup;
  ++lookups.running;
  // Run takes the same lock, so calling it on this thread while holding the lock would deadlock.
  guard.unlock();
  if (!ThreadPool::TryRun(Run)) Run();  // on this thread, because no other may ever become free
  return lookup;
}

void NameLookup::Run() {
  Lookups& lookups = TheLookups();
  std::unique_lock guard(lookups.lock);
  while (!lookups.waiting.empty()) {
    const std::shared_ptr<NameLookup> lookup = lookups.waiting.front().lock();
    lookups.waiting.pop_front();
    if (!lookup) continue;  // no longer needed
    guard.unlock();
    std::vector<IpAddress> addresses;
    std::exception_ptr error;
    try {
      addresses = LookUp(lookup->_host);
    } catch (const std::exception&) {
      error = std::current_exception();
    }
    guard.lock();
    // Finished lookups leave the map, so a later Start asks again and does not get an old result.
    lookups.current.erase(lookup->_host);
    const std::lock_guard own(lookup->_lock);
    lookup->_addresses = std::move(addresses);
    lookup->_error = error;
    lookup->_isDone = true;
    lookup->_changed.notify_all();
  }
  // Still under the lock that saw the empty queue, so Start cannot count on a runner that is about
  // to stop.
  --lookups.running;
}

bool NameLookup::Wait(engine::TimeSpan limit, const std::atomic<bool>& isAborted) {
  // Zero or less becomes 1e8 seconds, about three years. Longer limits are cut to the same value.
  const double seconds = limit > engine::TimeSpan() ? std::min(limit.TotalSeconds(), 1e8) : 1e8;
  std::unique_lock guard(_lock);
  _changed.wait_for(guard, std::chrono::duration<double>(seconds), [&] { return _isDone || isAborted; });
  return _isDone;
}

void NameLookup::WakeUp() {
  // Set isAborted before calling this. Taking the lock keeps the notification from falling between
  // a waiter's check of the flag and its sleep.
  const std::lock_guard guard(_lock);
  _changed.notify_all();
}

// Reads without the lock, so call it only after Wait has returned true; the result does not change
// after that.
const std::vector<IpAddress>& NameLookup::Addresses() const {
  if (_error) std::rethrow_exception(_error);
  return _addresses;
}

}  // namespace net
