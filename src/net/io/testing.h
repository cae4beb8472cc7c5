// For tests: a stream that returns one piece per read, as a network might, and records what is written.
#pragma once

#include <pthread.h>

#include <algorithm>
#include <deque>
#include <string>
#include <vector>

#include "engine/base/errors.h"
#include "net/io/stream.h"

namespace net {

class PieceStream : public Stream {
 public:
  explicit PieceStream(std::deque<std::string> pieces = {}) : Pieces(std::move(pieces)) {}

  bool CanRead() const override { return true; }
  bool CanWrite() const override { return true; }

  std::int64_t Read(ByteSpan target) override {
    ++Reads;
    if (Pieces.empty()) {
      if (FailsAtEnd) throw engine::IoError("lost");
      return 0;
    }
    std::string& piece = Pieces.front();
    const auto count = std::min(target.size(), piece.size());
    std::copy_n(piece.begin(), count, target.begin());
    piece.erase(0, count);
    if (piece.empty()) Pieces.pop_front();
    return static_cast<std::int64_t>(count);
  }
  void Write(ByteView data) override { Written.emplace_back(AsText(data)); }
  void Dispose() override { IsDisposed = true; }

  std::deque<std::string> Pieces;
  std::vector<std::string> Written;
  int Reads = 0;
  bool FailsAtEnd = false;
  bool IsDisposed = false;
};

// While one of these exists, the system refuses to create threads.
class NoThreads {
 public:
  NoThreads() {
    pthread_getattr_default_np(&_usual);
    pthread_attr_t endless;
    pthread_getattr_default_np(&endless);
    pthread_attr_setstacksize(&endless, std::size_t(1) << 47);
    pthread_setattr_default_np(&endless);
    pthread_attr_destroy(&endless);
  }
  ~NoThreads() {
    pthread_setattr_default_np(&_usual);
    pthread_attr_destroy(&_usual);
  }
  NoThreads(const NoThreads&) = delete;

 private:
  pthread_attr_t _usual;
};

// Reads to the end, `step` bytes at a time.
inline std::string ReadAll(Stream& stream, std::size_t step = 1000) {
  std::string all;
  std::vector<std::uint8_t> buffer(step);
  for (std::int64_t count; (count = stream.Read(buffer)) > 0;) {
    all += AsText(ByteView(buffer).first(static_cast<std::size_t>(count)));
  }
  return all;
}

}  // namespace net
