/*
 * Checks saving, UDP and zip archives against real files and loopback sockets. The saving test
 * moves time on by stepping a Stage, so it needs no sleeping. The network tests talk to a
 * Responder that answers from its own thread, or stays silent to force a timeout.
 */
#include "engine/device/device.h"

#include <arpa/inet.h>
#include <fmt/format.h>
#include <gmock/gmock.h>
#include <sys/socket.h>
#include <unistd.h>
#include <zip.h>

#include <thread>

#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/saved_state.h"
#include "engine/device/udp.h"
#include "engine/device/zip.h"
#include "engine/objects/stage.h"

namespace engine {
namespace {

using testing::Contains;
using testing::ElementsAre;

TEST(Device, SavesWhenDueAndOnPauseAndQuit) {
  const TemporaryFolder folder;
  const LogCapture log;
  std::string text = "early";
  // Captures `text` by reference, so each save writes its value at that moment, not the one at
  // Touch().
  SavedState::Part saving(2, [&](auto& files) { files["text"] = text; });
  const auto saved = [&] { return Files::Read(folder.Path() + "/text"); };
  {
    Stage stage;
    saving.Touch();
    stage.Step(1.5f);
    saving.Touch();
    stage.Step(1.5f);
    // 3 seconds after the first change but only 1.5 after the second; the wait of 2 starts again
    // with each Touch(), so the next 0.5 completes it.
    EXPECT_FALSE(Files::Exists(folder.Path() + "/text")) << "it waits for the last of several changes";
    stage.Step(0.5f);
    EXPECT_EQ(saved(), "early");

    text = "paused";
    saving.Touch();
    Device::Get().isPaused.Set(true);
    EXPECT_EQ(saved(), "paused");
    {
      // Writes fail only while `fault` lives; once its block ends, a later step saves and canSave
      // turns true again.
      const FileFault fault("write", "text");
      saving.Touch();
      stage.Step(2);
      EXPECT_FALSE(Device::Get().canSave.Value());
    }
    stage.Step(10);
    EXPECT_TRUE(Device::Get().canSave.Value());

    text = "quit";
    // No step follows, so only the end of the Stage can bring this change to disk.
    saving.Touch();
  }
  EXPECT_EQ(saved(), "quit");
}

// Answers one message, or none.
class Responder {
 public:
  // Port 0 in the zeroed address lets the system pick a free one, which getsockname then reports.
  explicit Responder(bool isAnswering) : _socket(::socket(AF_INET, SOCK_DGRAM, 0)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    ::bind(_socket, reinterpret_cast<sockaddr*>(&address), size);
    ::getsockname(_socket, reinterpret_cast<sockaddr*>(&address), &size);
    port = ntohs(address.sin_port);
    if (isAnswering) _thread = std::thread([this] { AnswerOne(); });
  }
  ~Responder() {
    // Waits for the thread before closing the socket it reads. An answering Responder that never
    // gets a message would block here.
    if (_thread.joinable()) _thread.join();
    ::close(_socket);
  }
  int port = 0;

 private:
  void AnswerOne() {
    char text[16];
    sockaddr_in from{};
    socklen_t size = sizeof from;
    const auto count = ::recvfrom(_socket, text, sizeof text, 0, reinterpret_cast<sockaddr*>(&from), &size);
    // "?time" goes back as "!time".
    text[0] = '!';
    ::sendto(_socket, text, static_cast<std::size_t>(count), 0, reinterpret_cast<sockaddr*>(&from), size);
  }
  int _socket;
  std::thread _thread;
};

TEST(Udp, ReturnsTheAnswerOrTimesOut) {
  const Responder server(true), silent(false);
  EXPECT_EQ(ExchangeUdp("127.0.0.1", server.port, "?time", 10), "!time");
  EXPECT_THROW(ExchangeUdp("127.0.0.1", silent.port, "?time", 0.01), TimeoutError);
  // A host name is no numeric address, so it is refused although the port is valid.
  EXPECT_THROW(ExchangeUdp("localhost", server.port, "?time", 1), FormatError);
  EXPECT_THAT(ResolveHost("127.0.0.1"), ElementsAre("127.0.0.1"));
}

TEST(Udp, APingMeasuresTheTimeToTheAnswer) {
  const Responder server(true), silent(false);
  const auto answered = PingTimeServer(fmt::format("127.0.0.1:{}", server.port));
  const auto lost = PingTimeServer(fmt::format("127.0.0.1:{}", silent.port));
  while (!answered->IsDone()) std::this_thread::yield();
  EXPECT_GT(answered->Milliseconds(), 0);
  EXPECT_FALSE(lost->IsDone());
  EXPECT_THROW(PingTimeServer("nowhere"), FormatError);
}

std::vector<std::string> NamesIn(const std::string& archive) {
  int error = 0;
  zip_t* zip = zip_open(archive.c_str(), ZIP_RDONLY | ZIP_CHECKCONS, &error);
  EXPECT_TRUE(zip) << "error " << error;
  // An empty list would match ElementsAre(), but the failed check above still fails the test.
  if (!zip) return {};
  std::vector<std::string> names;
  for (zip_int64_t i = 0; i < zip_get_num_entries(zip, 0); ++i) {
    names.emplace_back(zip_get_name(zip, static_cast<zip_uint64_t>(i), 0));
  }
  zip_discard(zip);
  return names;
}

TEST(Zip, PacksFoldersFilesFirst) {
  const TemporaryFolder folder;
  const auto content = folder.Path() + "/areas", archive = folder.Path() + "/all.zip";
  Files::CreateFolder(content + "/deep/er");
  ZipFolder(archive, content);
  EXPECT_THAT(NamesIn(archive), ElementsAre());

  Files::Write(content + "/deep/er/z", "1");
  Files::Write(content + "/Höhle", std::string(10'000, 'a'));
  ZipFolder(archive, content);
  EXPECT_THAT(NamesIn(archive), ElementsAre("Höhle", "deep/er/z"));
  // 10,000 equal letters fit into so few bytes only if the content is compressed.
  EXPECT_LT(Files::Read(archive).size(), 1000);
  EXPECT_THROW(ZipFolder(folder.Path() + "/none/x.zip", content), IoError);
}

}  // namespace
}  // namespace engine
