// Starts a small server and runs a command with its address as the last argument. The server has a page that says hello
// and a web socket that echoes every message.
//
//   serve tests/library/run clang++
#include <cstdlib>
#include <string>

#include "net/testing/test_web_socket.h"

using namespace net;

int main(int count, char** arguments) {
  TestServer server([](TestConnection& client) {
    while (const auto request = client.ReadRequest()) {
      if (!request->Header("Upgrade").empty()) return TestWebSocket(client, *request).Echo();
      client.Send(Answer(200, "hello", {"Set-Cookie: visits=1; Max-Age=1000"}));
    }
  });
  std::string command;
  for (int i = 1; i < count; ++i) command += "'" + std::string(arguments[i]) + "' ";
  return std::system((command + server.Address()).c_str()) == 0 ? 0 : 1;
}
