// Several streams that read as one: a head written into memory, then a file, as if both came from a connection.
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

  std::int64_t Read(ByteSpan target) override;  // goes on in the next stream; -1 after the last
  void Write(ByteView data) override;           // to the current stream, as is Seek
  std::int64_t Seek(std::int64_t offset, SeekOrigin origin = SeekOrigin::Begin) override;
  void Flush() override;
  std::int64_t Length() const override;  // of all together
  void Dispose() override;               // all of them

 private:
  Stream* Current() const { return _index < _streams.size() ? _streams[_index].get() : nullptr; }

  std::vector<std::shared_ptr<Stream>> _streams;
  std::size_t _index = 0;
};

}  // namespace net
