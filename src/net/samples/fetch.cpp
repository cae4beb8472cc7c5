// Fetches a page and prints it:
//
//   fetch https://a.test/
//   FETCH_PASSWORD=secret fetch https://a.test/ --login ada --proxy http://proxy.test:8080 --cache pages
#include <cstdio>
#include <cstdlib>
#include <map>
#include <set>
#include <string_view>

#include "engine/base/errors.h"
#include "net/http/authentication.h"
#include "net/http/http_library_manager.h"
#include "net/http/http_proxy.h"
#include "net/http/http_request.h"
#include "net/http/http_response.h"
#include "net/http/http_tls_client.h"

using namespace net;

namespace {

// Sends one request, pumps the library until it ends, and writes the page to standard output.
// Returns 0 for a successful status and 1 for another, whose page is still written. Throws if
// there is no response or the output fails.
int Fetch(const std::string& address, std::map<std::string, std::string> options) {
  const auto request = std::make_shared<HttpRequest>(Uri(address));
  // Has to come before options["--cache"] is read, because operator[] adds a missing key and
  // contains would then be true.
  request->SetDisableCache(!options.contains("--cache"));
  std::string folder = options["--cache"];
  if (folder.empty()) {
    folder = "/dev/null";                                        // where nothing can be stored
    HttpLibraryManager::GetLogger()->SetLevel(LogLevel::Error);  // hides the warnings about that
  }
  // The lambda owns a copy of the path, so it does not depend on this local.
  HttpLibraryManager::SetRootCacheFolderProvider([folder] { return folder; });

  if (options.contains("--login")) {
    // getenv returns null for an unset variable, which becomes an empty password.
    const char* const password = std::getenv("FETCH_PASSWORD");
    request->Credentials = std::make_shared<Credentials>(options["--login"], password ? password : "");
  }
  if (options.contains("--proxy")) {
    request->Proxy = std::make_shared<HttpProxy>(Uri(options["--proxy"]), nullptr, true);
  }
  if (options.contains("--trust")) {  // only the authorities in this file
    request->CertificateVerifier = std::make_shared<DefaultCertificateVerifier>(options["--trust"]);
  }

  request->Send();
  while (request->MoveNext()) HttpLibraryManager::WaitAndUpdate();
  HttpLibraryManager::OnQuit();

  const HttpResponsePtr response = request->Response();
  if (!response) throw engine::Error(address + ": " + DescribeFailure(*request, response));
  // The status goes to stderr, so that redirected output holds nothing but the page.
  std::fprintf(stderr, "%d %s%s\n", response->StatusCode, response->Message.c_str(),
               response->IsFromCache ? " (stored)" : "");
  // fwrite may only fill a buffer, so a full disk can go unnoticed until fflush; both results are
  // needed.
  const std::size_t written = std::fwrite(response->Data.data(), 1, response->Data.size(), stdout);
  if (written != response->Data.size() || std::fflush(stdout) != 0) throw engine::IoError("the page cannot be written");
  return response->IsSuccess() ? 0 : 1;
}

}  // namespace

int main(int count, char** arguments) {
  const std::set<std::string_view> known = {"--login", "--proxy", "--cache", "--trust"};
  // The program's name and the address make two, and each option adds a name and a value, so a
  // valid count is even: "fetch ADDRESS --login ada" has 4. The first test protects the access to
  // arguments[1].
  bool isUnderstood = count >= 2 && count % 2 == 0 && arguments[1][0] != '-';
  for (int i = 2; i < count; i += 2) isUnderstood = isUnderstood && known.contains(arguments[i]);
  if (!isUnderstood) {
    std::fprintf(stderr, "usage: fetch ADDRESS [--login NAME] [--proxy ADDRESS] [--cache FOLDER] [--trust FILE]\n");
    return 2;
  }
  try {
    std::map<std::string, std::string> options;
    // An option given twice keeps its last value.
    for (int i = 2; i < count; i += 2) options[arguments[i]] = arguments[i + 1];
    return Fetch(arguments[1], options);
  } catch (const std::exception&) {
    std::fprintf(stderr, "fetch: %s\n", engine::Describe(std::current_exception()).c_str());
    return 1;
  }
}
