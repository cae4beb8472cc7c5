// Shows the samples in a window; see --help for other options.
#include <cstdio>

#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/files.h"
#include "engine/graphics/camera.h"
#include "engine/immediate/gui_record.h"
#include "engine/input/program.h"
#include "engine/streams/property.h"
#include "net/frames/http_updates.h"
#include "net/samples/gui_helper.h"
#include "net/samples/sample_selector.h"
#include "net/samples/server/sample_server.h"

using namespace engine;

namespace {

constexpr const char* About =
    R"(Samples of the client library. They talk to a server that this program starts on this machine.

  samples                     in a window
  --server ADDRESS            uses the server of another instance, from the title of its window
)";

// An empty server means that this program starts its own.
struct Options : ProgramOptions {
  std::string server;
};

void Show(const Options& options) {
  // Separate from the game's data. A second instance uses a temporary folder.
  Files::SetDataFolder(Files::UserFolder("samples"));
  // Declared before the server and the program, so that the temporary folder is destroyed after
  // both.
  std::optional<TemporaryFolder> second;
  if (!Files::LockDataFolder()) second.emplace();
  std::optional<net::SampleServer> server;
  if (options.server.empty()) server.emplace(std::chrono::milliseconds(100));
  // The server exists only if no address was given, so exactly one of the two supplies it.
  const std::string address = server ? server->Address() : options.server;
  // Must precede the start of a sample: RemotePlaySample, for one, reads its address in Start.
  net::SampleAddresses::UseServer(address);

  Program program(options, "Samples, server " + address);
  Clock::SetTargetFrameRate(60);
  net::RunInFrames(Property<bool>(false));  // keeps running in the background
  GuiRecord::AddScriptActions();
  GameObject::Create("camera").Add<Camera>().SetBackground(Color::FromHex(0x0b0d17));
  GameObject::Create("samples").Add<net::SampleSelector>();
  program.Run();
}

}  // namespace

// Returns 0 after a normal end, and also if Read returns false and no window opens; a
// std::exception is described on stderr and gives 1.
int main(int count, char** arguments) {
  try {
    Options options;
    options.isInRealTime = true;  // the servers also run in real time
    const auto takeOwn = [&](const std::string& option, const auto& value) {
      // value is called only after this check, so the value of an option that is not ours stays
      // unread.
      if (option != "--server") return false;
      options.server = value();
      return true;
    };
    if (options.Read(count, arguments, About, takeOwn)) Show(options);
    return 0;
  } catch (const std::exception&) {
    std::fprintf(stderr, "samples: %s\n", Describe(std::current_exception()).c_str());
    return 1;
  }
}
