// Fixture for request tests: a fresh library with its own folder, and helpers that wait for requests, for at most
// twenty seconds.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <unistd.h>

#include <chrono>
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

// GoogleTest builds a new fixture for each test, so each starts with an empty folder. Requests
// advance only while a test pumps the library through UpdateUntil, or through a step of its own
// given to RepeatUntil.
class HttpTest : public testing::Test {
 protected:
  HttpTest() {
    // The lambda owns a copy of the path, so it does not depend on the lifetime of the fixture.
    HttpLibraryManager::SetRootCacheFolderProvider([folder = _folder.string()] { return folder; });
    HttpLibraryManager::GetLogger()->SetLevel(LogLevel::None);
  }
  ~HttpTest() override {
    // The order matters: reset first, then wait for the running jobs, and delete the folder last,
    // when no job can still be using its files.
    HttpLibraryManager::Reset();
    while (ThreadPool::RunningJobs() > 0) std::this_thread::yield();
    std::filesystem::remove_all(_folder);
  }

  // Repeats `step` until the condition holds. False if it times out.
  template <class Condition, class Step>
  static bool RepeatUntil(const Condition& hasHappened, const Step& step) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    // The condition is tested before the clock, so a last step that fulfils it counts even if it
    // ran past the limit. A step is not interrupted.
    while (!hasHappened()) {
      if (std::chrono::steady_clock::now() > end) return false;
      step();
    }
    return true;
  }
  template <class Condition>
  static bool UpdateUntil(const Condition& hasHappened) {
    return RepeatUntil(hasHappened, [] { HttpLibraryManager::WaitAndUpdate(engine::TimeSpan::FromMilliseconds(5)); });
  }

  using SetUpRequest = std::function<void(HttpRequest&)>;
  static HttpRequestPtr Make(const std::string& address, const SetUpRequest& setUp = {}) {
    auto request = std::make_shared<HttpRequest>(Uri(address));
    if (setUp) setUp(*request);
    return request;
  }

  static HttpRequestPtr Wait(HttpRequestPtr request) {
    // A timeout is recorded as a test failure but does not end the test; the caller then gets a
    // request that is still running.
    EXPECT_TRUE(UpdateUntil([&] { return !request->MoveNext(); })) << request->Uri.ToString() << " does not end";
    return request;
  }
  static HttpRequestPtr Get(const std::string& address, const SetUpRequest& setUp = {}) {
    return Wait(Make(address, setUp)->Send());
  }

  // The status and body, as in "200 hello", or the request's state and error.
  static std::string Outcome(const HttpRequest& request) {
    const HttpResponsePtr response = request.Response();
    // A response wins over the state, so an answer such as 404 shows as its status and body.
    if (response) return std::to_string(response->StatusCode) + " " + response->GetDataAsText();
    // Indexed by RequestState, so the order must match that enum: Aborted is 5 and gives
    // "aborted".
    static constexpr const char* States[] = {"initial", "queued",  "processing",    "finished",
                                             "error",   "aborted", "not connected", "timed out"};
    const std::string state = States[static_cast<int>(request.State())];
    return request.Exception ? state + ": " + engine::Describe(request.Exception) : state;
  }

  const std::filesystem::path _folder = MakeFolder();

 private:
  static std::string MakeFolder() {
    std::string path = (std::filesystem::temp_directory_path() / "cellarlight-http-XXXXXX").string();
    // mkdtemp replaces the six X characters in place, which is why the path must be a writable
    // string.
    return mkdtemp(path.data());
  }
};

}  // namespace net
