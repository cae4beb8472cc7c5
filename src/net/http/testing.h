// For tests of requests: a library at its beginning, with a folder of its own, and requests that are waited for.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <functional>
#include <thread>

#include "engine/base/errors.h"
#include "net/http/http_library_manager.h"
#include "net/http/http_request.h"
#include "net/http/http_response.h"
#include "net/io/thread_pool.h"
#include "net/testing/test_server.h"

namespace net {

class HttpTest : public testing::Test {
 protected:
  HttpTest() {
    HttpLibraryManager::SetRootCacheFolderProvider([folder = _folder.string()] { return folder; });
    HttpLibraryManager::GetLogger()->SetLevel(LogLevel::None);
  }
  ~HttpTest() override {
    HttpLibraryManager::Reset();
    while (ThreadPool::RunningJobs() > 0) std::this_thread::yield();
    std::filesystem::remove_all(_folder);
  }

  using SetUpRequest = std::function<void(HttpRequest&)>;
  static HttpRequestPtr Make(const std::string& address, const SetUpRequest& setUp = {}) {
    auto request = std::make_shared<HttpRequest>(Uri(address));
    if (setUp) setUp(*request);
    return request;
  }

  static HttpRequestPtr Wait(HttpRequestPtr request) {
    while (request->MoveNext()) HttpLibraryManager::WaitAndUpdate();
    return request;
  }
  static HttpRequestPtr Get(const std::string& address, const SetUpRequest& setUp = {}) {
    return Wait(Make(address, setUp)->Send());
  }

  // Status and body in one, "200 hello", or the request's state and error.
  static std::string Outcome(const HttpRequest& request) {
    const HttpResponsePtr response = request.Response();
    if (response) return std::to_string(response->StatusCode) + " " + response->GetDataAsText();
    static constexpr const char* States[] = {"initial", "queued",  "processing",    "finished",
                                             "error",   "aborted", "not connected", "timed out"};
    const std::string state = States[static_cast<int>(request.State())];
    return request.Exception ? state + ": " + engine::Describe(request.Exception) : state;
  }

  const std::filesystem::path _folder = MakeFolder();

 private:
  static std::string MakeFolder() {
    std::string path = (std::filesystem::temp_directory_path() / "cellarlight-http-XXXXXX").string();
    return mkdtemp(path.data());
  }
};

}  // namespace net
