// Reads several streams as one: for example, a head in memory followed by a file, as if both came from a connection.
#pragma once

#include <memory>
#include <vector>

#include "net/io/stream.h"

namespace net {

class WrappedWriteStream : public Stream {
 public:
  explicit WrappedWriteStream(std::vector<std::shared_ptr<Stream>> streams) : _streams(std::move(streams)) {}

  bool CanRead() const override { return Current() && Current()->CanRead(); }
  bool CanWrite() const override { return Current() && Current()->CanWrite(); }

  std::int64_t Read(ByteSpan target) override;  // continues with the next stream; -1 after the last
  void Write(ByteView data) override;           // affects the current stream, as does Seek
  std::int64_t Seek(std::int64_t offset, SeekOrigin origin = SeekOrigin::Begin) override;
  void Flush() override;
  std::int64_t Length() const override;  // the total
  void Dispose() override;               // disposes all of them

 private:
  Stream* Current() const { return _index < _streams.size() ? _streams[_index].get() : nullptr; }

  std::vector<std::shared_ptr<Stream>> _streams;
  std::size_t _index = 0;
};

}  // namespace net
