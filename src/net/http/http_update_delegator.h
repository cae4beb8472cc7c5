// Ties the client library to whatever runs the program: a component that calls Update each frame and passes on pause
// and quit, or a worker thread of its own.
//
//   HttpUpdateDelegator::SetInstanceMaker([] { /* create the component */ });
//
// The maker is called when the first request is sent. Programs without frames use HttpLibraryManager::WaitAndUpdate.
#pragma once

#include <functional>
#include <memory>

#include "engine/base/date_time.h"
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

  // Set before the first Update, which then starts a worker thread: callbacks run there, at least so often.
  static inline Setting<bool> IsThreaded{false};
  static inline Setting<int> ThreadFrequencyInMs{100};

  static inline std::function<bool()> OnBeforeApplicationQuit;  // false: requests go on, the shutdown comes later

  // The handler is called when the program pauses and when it goes on, until the token is gone. From any thread.
  static std::shared_ptr<void> OnApplicationForegroundStateChanged(std::function<void(bool isPaused)> handler);

  static void Reset();  // for tests
};

}  // namespace net
