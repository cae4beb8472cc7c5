// Data that a server may send over an open web socket: frames of all kinds, including compressed ones.
#include "engine/base/errors.h"
#include "net/fuzz/fuzz.h"
#include "net/http/http_library_manager.h"
#include "net/http/http_request.h"
#include "net/hub/deflate_extension.h"
#include "net/hub/web_socket_response.h"
#include "net/io/testing.h"
#include "net/io/thread_pool.h"

using namespace net;

namespace {

// All data that reaches the user; must not depend on how the frames are split.
std::string Read(std::string_view frames, std::size_t step) {
  const auto request = std::make_shared<HttpRequest>(Uri("ws://a.test/"), HttpMethod::Get, true, true, nullptr);
  const auto pieces = std::make_shared<PieceStream>();
  for (; !frames.empty(); frames.remove_prefix(std::min(step, frames.size()))) {
    pieces->Pieces.emplace_back(frames.substr(0, step));
  }
  const auto response = std::make_shared<WebSocketResponse>(request, pieces, false, false);
  std::string all;
  response->Extensions = {std::make_shared<DeflateExtension>()};
  response->TextCallback = [&](const std::string& text) { all += "text " + text; };
  response->BinaryCallback = [&](const Bytes& bytes) { all += "binary " + std::string(AsText(bytes)); };
  response->ClosedCallback = [&](int code, const std::string& text) { all += "closed " + std::to_string(code) + text; };
  response->IsUpgraded = true;
  response->StartReader();
  while (!response->IsClosed()) response->HandleEvents();
  while (ThreadPool::RunningJobs() > 0) std::this_thread::yield();
  return all;
}

}  // namespace

void Fuzz(std::string_view input) {
  HttpLibraryManager::GetLogger()->SetLevel(LogLevel::None);
  Check(Read(input, 100'000) == Read(input, 3));
}
