// Connects the client library to its host program: either a component that calls Update each frame and forwards pause
// and quit, or a worker thread of its own.
//
//   HttpUpdateDelegator::SetInstanceMaker([] { /* create the component */ });
//
// The maker is called when the first request is sent. Programs without frames use HttpLibraryManager::WaitAndUpdate.
#pragma once

#include <functional>
#include <memory>

#include "engine/base/date_time.h"
#include "net/http/event.h"
#include "net/io/settings.h"

namespace net {

class HttpUpdateDelegator {
 public:
  static void SetInstanceMaker(std::function<void()> maker);
  static void CheckInstance();

  static void Update();
  static void OnApplicationPause(bool isPaused);
  static void OnApplicationQuit();  // also when the component is disabled; shuts the library down, once

  static bool IsCreated();

  // If set before the first Update, callbacks run on a worker thread, at least this often.
  static inline Setting<bool> IsThreaded{false};
  static inline Setting<int> ThreadFrequencyInMs{100};

  static inline Event<std::function<bool()>> OnBeforeApplicationQuit;  // if one returns false, the shutdown waits

  // Calls the handler when the program pauses or resumes, until the returned token is destroyed. Thread-safe.
  static std::shared_ptr<void> OnApplicationForegroundStateChanged(std::function<void(bool isPaused)> handler);

  static void Reset();  // for tests
};

}  // namespace net
