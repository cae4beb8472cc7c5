#include "net/http/http_update_delegator.h"

#include <atomic>
#include <mutex>
#include <utility>
#include <vector>

#include "net/http/cookie_jar.h"
#include "net/http/http_library_manager.h"
#include "net/http/response_cache.h"
#include "net/io/thread_pool.h"

namespace net {
namespace {

constexpr const char* Division = "HttpUpdateDelegator";

// Only changed on the main thread.
std::function<void()> instanceMaker;
using PauseHandler = std::function<void(bool)>;
std::mutex pauseLock;
std::vector<std::weak_ptr<PauseHandler>> pauseHandlers;

std::atomic<bool> isCreated = false;
std::atomic<bool> isThreadRunning = false;
bool isSetUp = false;

void RunThread() {
  while (isThreadRunning) {
    HttpLibraryManager::WaitAndUpdate(engine::TimeSpan::FromMilliseconds(HttpUpdateDelegator::ThreadFrequencyInMs));
  }
}

void SetUp() {
  ResponseCache::CheckSetup();
  CookieJar::Load();
  if (!HttpUpdateDelegator::IsThreaded) return;
  isThreadRunning = true;
  ThreadPool::Run(RunThread);
}

}  // namespace

void HttpUpdateDelegator::SetInstanceMaker(std::function<void()> maker) { instanceMaker = std::move(maker); }

bool HttpUpdateDelegator::IsCreated() { return isCreated; }

void HttpUpdateDelegator::CheckInstance() {
  if (isCreated.exchange(true) || !instanceMaker) return;
  try {
    instanceMaker();
  } catch (...) {
    isCreated = false;
    HttpLibraryManager::GetLogger()->Exception(Division, "the library cannot be updated", std::current_exception());
  }
}

void HttpUpdateDelegator::Update() {
  if (!std::exchange(isSetUp, true)) SetUp();
  if (!isThreadRunning) HttpLibraryManager::OnUpdate();
}

void HttpUpdateDelegator::OnApplicationPause(bool isPaused) {
  std::vector<std::weak_ptr<PauseHandler>> handlers;
  {
    const std::lock_guard guard(pauseLock);
    std::erase_if(pauseHandlers, [](const auto& handler) { return handler.expired(); });
    handlers = pauseHandlers;
  }
  for (const auto& weak : handlers) {
    if (const auto handler = weak.lock()) (*handler)(isPaused);
  }
}

std::shared_ptr<void> HttpUpdateDelegator::OnApplicationForegroundStateChanged(PauseHandler handler) {
  auto token = std::make_shared<PauseHandler>(std::move(handler));
  const std::lock_guard guard(pauseLock);
  pauseHandlers.push_back(token);
  return token;
}

void HttpUpdateDelegator::OnApplicationQuit() {
  bool isPostponed = false;
  OnBeforeApplicationQuit.ForEach([&](const auto& mayQuit) { Guard(Division, [&] { isPostponed |= !mayQuit(); }); });
  if (isPostponed) {
    HttpLibraryManager::GetLogger()->Information(Division, "the shutdown is postponed");
    return;
  }
  isThreadRunning = false;
  if (isCreated.exchange(false)) HttpLibraryManager::OnQuit();
}

void HttpUpdateDelegator::Reset() {
  isThreadRunning = false;
  isCreated = false;
  isSetUp = false;
  instanceMaker = nullptr;
  OnBeforeApplicationQuit.Clear();
}

}  // namespace net
