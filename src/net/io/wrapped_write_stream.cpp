/*
 * Chains streams behind one index that only Read advances and nothing moves back. Writes and seeks
 * therefore reach just the stream being read, while Length and Dispose go through the whole list.
 */
#include "net/io/wrapped_write_stream.h"

#include <algorithm>

#include "net/io/settings.h"

namespace net {

std::int64_t WrappedWriteStream::Read(ByteSpan target) {
  if (!Current()) return -1;
  std::size_t total = 0;
  while (true) {
    // An ended stream may return -1; counting it as 0 keeps the total right.
    total += static_cast<std::size_t>(std::max<std::int64_t>(0, Current()->Read(target.subspan(total))));
    if (total == target.size()) break;
    ++_index;
    if (!Current()) break;
  }
  return static_cast<std::int64_t>(total);
}

void WrappedWriteStream::Write(ByteView data) {
  if (Current()) Current()->Write(data);
}

std::int64_t WrappedWriteStream::Seek(std::int64_t offset, SeekOrigin origin) {
  return Current() ? Current()->Seek(offset, origin) : 0;
}

void WrappedWriteStream::Flush() {
  if (!Current()) return;
  // Includes the streams already read; the check above keeps _index within the list.
  for (std::size_t i = 0; i <= _index; ++i) _streams[i]->Flush();
}

std::int64_t WrappedWriteStream::Length() const {
  if (!Current()) return 0;
  std::int64_t length = 0;
  for (const auto& stream : _streams) length += stream->Length();
  return length;
}

void WrappedWriteStream::Dispose() {
  for (const auto& stream : _streams) {
    // Caught for each stream, so that one failure does not leave the later ones open.
    try {
      stream->Dispose();
    } catch (const std::exception&) {
      HttpSettings::GetLogger()->Exception("WrappedWriteStream", "cannot close a part", std::current_exception());
    }
  }
}

}  // namespace net
