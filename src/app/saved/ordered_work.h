// Runs jobs on another thread, one after the other: of two writes to the same file, the later one must win.
//
//   _disk.Do([path, text] { Files::Write(path, text); });
//   const std::string text = co_await _disk.Do([path] { return Files::Read(path); });
#pragma once

#include <future>
#include <utility>

#include "engine/streams/worker.h"

namespace app {

class OrderedWork {
 public:
  template <class F>
  auto Do(F work) {
    std::promise<void> end;
    const auto before = std::exchange(_last, end.get_future().share());
    return engine::OnWorker([before, end = std::move(end), work = std::move(work)]() mutable {
      if (before.valid()) before.wait();
      const std::promise<void> whenDone = std::move(end);  // lets the next job begin when it is destroyed
      return work();
    });
  }

 private:
  std::shared_future<void> _last;
};

}  // namespace app
