/*
 * Tests the client against real sockets on the loopback network. The fixture starts a listener for
 * each test, and a test accepts the other end as _server when it has to play the server. Calls
 * that must be ended from outside run through ExpectEnds, which waits until their thread is
 * blocked before it releases them. Name lookups go through the getaddrinfo at the end, which holds
 * back slow.test until lookupMayEnd is true.
 */
#include "net/io/tcp_socket_client.h"

#include <dlfcn.h>
#include <gmock/gmock.h>
#include <netdb.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <future>
#include <string>
#include <thread>

#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "net/io/settings.h"
#include "net/io/testing.h"

namespace net {
namespace {

using engine::TimeSpan;

const IpAddress Loopback = *IpAddress::TryParse("127.0.0.1");

// Listens on a single address, on its own port unless one is given.
class Listener {
 public:
  explicit Listener(int backlog = 10, IpAddress own = Loopback, int port = 0)
      : _socket(socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in address = {};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<std::uint16_t>(port));
    std::memcpy(&address.sin_addr, own.bytes.data(), 4);
    bind(_socket, reinterpret_cast<sockaddr*>(&address), sizeof address);
    listen(_socket, backlog);
    // Port 0 lets the system choose a free one, which is known only after bind, so it is read back
    // here.
    socklen_t size = sizeof address;
    getsockname(_socket, reinterpret_cast<sockaddr*>(&address), &size);
    Port = ntohs(address.sin_port);
  }
  ~Listener() { close(_socket); }

  int Accept() const { return accept(_socket, nullptr, nullptr); }

  int Port;

 private:
  int _socket;
};

std::atomic<bool> lookupMayEnd = false;

class TcpSocketClientTest : public testing::Test {
 protected:
  void Connect() {
    _client.Connect("127.0.0.1", _listener.Port);
    _server = _listener.Accept();
  }
  ~TcpSocketClientTest() override {
    if (_server >= 0) close(_server);
    HttpSettings::Reset();
  }

  Listener _listener;
  TcpSocketClient _client;
  // -1 while no connection is accepted. Tests that close it early put -1 back, so that the
  // destructor does not close the same number twice.
  int _server = -1;
};

// Whether the thread is blocked or has ended.
bool IsStuck(pid_t thread) {
  // The line has the form "42 (name) S ...", with the state after the name in parentheses; S means
  // sleeping. A missing file means that the thread has ended.
  std::ifstream file("/proc/self/task/" + std::to_string(thread) + "/stat");
  std::string text;
  return !std::getline(file, text) || text.find(") S ") != std::string::npos;
}

// Runs `block` on another thread until it is blocked; `end` must then release it, even on a busy machine.
template <class Block, class End>
void ExpectEnds(Block block, End end) {
  std::atomic<pid_t> thread = 0;
  auto isOver = std::async(std::launch::async, [&] {
    thread = gettid();
    EXPECT_THROW(block(), engine::CancelledError);
  });
  while (thread == 0 || !IsStuck(thread)) std::this_thread::yield();
  end();
  if (isOver.wait_for(std::chrono::seconds(30)) == std::future_status::ready) return;
  ADD_FAILURE() << "it continues";
  std::abort();  // otherwise the thread would keep the program running forever
}

TEST_F(TcpSocketClientTest, TriesTheNextAddressWhenOneRefuses) {
  engine::LogCapture log;
  HttpSettings::GetLogger()->SetLevel(LogLevel::Information);
  const IpAddress addresses[] = {*IpAddress::TryParse("127.0.0.2"), Loopback};
  _client.ConnectAddresses(addresses, _listener.Port);
  EXPECT_THAT(log.Texts(), testing::ElementsAre(testing::HasSubstr("127.0.0.1")));

  _server = _listener.Accept();
  const auto stream = _client.GetStream();
  EXPECT_EQ(stream, _client.GetStream());
  stream->Write(AsBytes("ping"));
  char received[4];
  ASSERT_EQ(recv(_server, received, 4, MSG_WAITALL), 4);
  send(_server, "pong!", 5, 0);
  EXPECT_EQ(stream->ReadByte(), 'p');
  // Peek must not consume: ReadByte took the p of "pong!", and "ong!" is still there for ReadAll
  // after the server has closed.
  EXPECT_EQ(stream->Peek({reinterpret_cast<std::uint8_t*>(received), 4}), 4);
  EXPECT_TRUE(_client.IsConnected());
  close(std::exchange(_server, -1));
  EXPECT_EQ(ReadAll(*stream), "ong!");
  EXPECT_FALSE(_client.IsConnected());
}

TEST_F(TcpSocketClientTest, ReportsWhyNoAddressAnswered) {
  const auto codeOf = [&](const IpAddress& address) {
    try {
      _client.ConnectAddresses({&address, 1}, _listener.Port);
    } catch (const engine::SocketError& e) {
      return e.Code();
    }
    return 0;
  };
  EXPECT_EQ(codeOf(*IpAddress::TryParse("127.0.0.2")), ECONNREFUSED);
  EXPECT_EQ(codeOf(IpAddress()), EADDRNOTAVAIL);
  EXPECT_THROW(_client.GetStream(), engine::InvalidOperationError);
  EXPECT_THROW(_client.Connect("no..name", 80), engine::SocketError);
  _client.Connect("localhost", _listener.Port);
  EXPECT_TRUE(_client.Connected());
}

TEST(TcpSocketClient, GivesUpOnAServerThatDoesNotAnswer) {
  // Nothing accepts here, and once the queue is full, Linux leaves further attempts unanswered
  // instead of refusing them. Which of the two clients below still gets in does not matter.
  const Listener busy(0);
  TcpSocketClient waiting[2];  // fill the listener's queue
  for (auto& client : waiting) {
    client.SetConnectTimeout(TimeSpan::FromMilliseconds(50));
    try {
      client.Connect("127.0.0.1", busy.Port);
    } catch (const engine::TimeoutError&) {
    }
  }
  TcpSocketClient client;
  client.SetConnectTimeout(TimeSpan::FromMilliseconds(50));
  EXPECT_THROW(client.Connect("127.0.0.1", busy.Port), engine::TimeoutError);
  // An empty limit means waiting without end: Abort has to end this call, with CancelledError and
  // not TimeoutError.
  client.SetConnectTimeout(TimeSpan());
  ExpectEnds([&] { client.Connect("127.0.0.1", busy.Port); }, [&] { client.Abort(); });
}

TEST_F(TcpSocketClientTest, DoesNotWaitLongForADeadAddress) {
  const IpAddress dead = *IpAddress::TryParse("127.0.0.2");
  const Listener busy(0, dead, _listener.Port);
  TcpSocketClient waiting[2];  // fill the listener's queue
  for (auto& client : waiting) {
    client.SetConnectTimeout(TimeSpan::FromMilliseconds(50));
    try {
      client.ConnectAddresses({&dead, 1}, busy.Port);
    } catch (const engine::TimeoutError&) {
    }
  }
  const auto secondsFor = [&](std::span<const IpAddress> addresses) {
    const auto start = std::chrono::steady_clock::now();
    try {
      _client.ConnectAddresses(addresses, busy.Port);
    } catch (const engine::TimeoutError&) {
    }
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
  };
  const IpAddress addresses[] = {dead, dead, dead, Loopback};
  _client.SetConnectTimeout(TimeSpan::FromSeconds(1));
  // One second for each of the three would make 3, which 2.9 rules out.
  EXPECT_LT(secondsFor({addresses, 3}), 2.9);  // the limit applies to all of them together
  EXPECT_FALSE(_client.Connected());
  _client.SetConnectTimeout(TimeSpan::FromSeconds(20));
  // Loopback comes last, so the client must give up on the dead addresses long before the limit of
  // 20 seconds; waiting it out on the first would never reach Loopback.
  EXPECT_LT(secondsFor(addresses), 15);
  EXPECT_TRUE(_client.Connected());
}

TEST_F(TcpSocketClientTest, LimitsTheTimeToResolveAName) {
  lookupMayEnd = false;
  _client.SetConnectTimeout(TimeSpan::FromMilliseconds(20));
  EXPECT_THROW(_client.Connect("slow.test", _listener.Port), engine::TimeoutError);
  _client.SetConnectTimeout(TimeSpan());
  ExpectEnds([&] { _client.Connect("slow.test", _listener.Port); }, [&] { _client.Abort(); });
  // A lookup may still be blocked in getaddrinfo although its caller has returned. Setting the
  // flag alone need not wake it; notify_all does.
  lookupMayEnd = true;
  lookupMayEnd.notify_all();
}

TEST_F(TcpSocketClientTest, AnAbortedReadOrWriteFailsAtOnce) {
  std::uint8_t buffer[10];
  Connect();
  const auto stream = _client.GetStream();
  ExpectEnds([&] { stream->Read(buffer); }, [&] { _client.Abort(); });
  // Abort is final: the client refuses to connect again.
  EXPECT_THROW(_client.Connect("127.0.0.1", _listener.Port), engine::CancelledError);

  TcpSocketClient writer;
  writer.Connect("127.0.0.1", _listener.Port);
  // Nobody reads at the other end, so this has to be more than the socket buffers of both sides
  // hold, or Write would return instead of blocking.
  const std::vector<std::uint8_t> much(50'000'000);
  ExpectEnds([&] { writer.GetStream()->Write(much); }, [&] { writer.GetStream()->Abort(); });
}

// The socket must stay open while another thread reads from it, or its number could be reused for another socket.
TEST_F(TcpSocketClientTest, CanBeDisposedWhileAnotherThreadReads) {
  std::uint8_t buffer[10];
  Connect();
  const auto stream = _client.GetStream();
  ExpectEnds([&] { stream->Read(buffer); }, [&] { _client.Dispose(); });
  EXPECT_THROW(stream->Read(buffer), engine::ObjectDisposedError);
  EXPECT_THROW(_client.GetStream(), engine::ObjectDisposedError);
  EXPECT_FALSE(_client.Connected());
  EXPECT_EQ(recv(_server, buffer, 10, 0), 0);
}

TEST_F(TcpSocketClientTest, WritingToAClosedServerThrowsInsteadOfRaisingASignal) {
  Connect();
  close(std::exchange(_server, -1));
  const auto stream = _client.GetStream();
  // The first writes may still succeed, as they only fill the system's buffer; the error comes
  // once the other side has answered with a reset, hence the loop. An unhandled SIGPIPE would end
  // the whole test program.
  const auto writeOn = [&] {
    for (int i = 0; i < 100; ++i) stream->Write(std::vector<std::uint8_t>(100'000));
  };
  EXPECT_THROW(writeOn(), engine::SocketError);
}

TEST_F(TcpSocketClientTest, AcceptsOptionsBeforeAndAfterConnecting) {
  _client.SetReceiveBufferSize(20000);
  _client.SetNoDelay(true);
  _client.SetLinger(1);
  EXPECT_EQ(_client.ReceiveBufferSize(), 20000);
  Connect();
  EXPECT_EQ(_client.ReceiveBufferSize(), 40000);  // the system doubles it for its own bookkeeping
  _client.SetReceiveTimeout(TimeSpan::FromMilliseconds(5));
  std::uint8_t byte;
  EXPECT_THROW(_client.GetStream()->Read({&byte, 1}), engine::TimeoutError);
}

}  // namespace
}  // namespace net

// Overrides the system's function: looking up slow.test takes as long as the test wants.
extern "C" int getaddrinfo(const char* host, const char* service, const addrinfo* hints, addrinfo** result) {
  if (host == std::string_view("slow.test")) {
    net::lookupMayEnd.wait(false);
    return EAI_FAIL;
  }
  // RTLD_NEXT finds the next definition after this one, that of the C library; calling getaddrinfo
  // by name would only call this function again.
  static const auto real = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
  return real(host, service, hints, result);
}
