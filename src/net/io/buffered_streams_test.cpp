#include "net/io/buffered_streams.h"

#include <gmock/gmock.h>

#include "net/io/testing.h"

namespace net {
namespace {

std::string ReadUpTo(Stream& stream, std::size_t count) {
  std::string text(count, '\0');
  text.resize(static_cast<std::size_t>(stream.Read({reinterpret_cast<std::uint8_t*>(text.data()), count})));
  return text;
}

TEST(BufferedReadStream, ReadsUntilItHasTheRequestedBytes) {
  const auto inner = std::make_shared<PieceStream>(std::deque<std::string>{"abc", "defg", "hijkl"});
  BufferedReadStream stream(inner);
  EXPECT_EQ(ReadUpTo(stream, 10), "abcdefghij");
  EXPECT_EQ(inner->Reads, 3);
  EXPECT_EQ(stream.ReadByte(), 'k');
  EXPECT_EQ(inner->Reads, 3);
  EXPECT_EQ(ReadUpTo(stream, 10), "l");
  EXPECT_EQ(stream.ReadByte(), -1);
  EXPECT_EQ(ReadUpTo(stream, 10), "");
}

TEST(BufferedReadStream, ReturnsTheDataBeforeAFailure) {
  const auto inner = std::make_shared<PieceStream>(std::deque<std::string>{"abc"});
  inner->FailsAtEnd = true;
  BufferedReadStream stream(inner);
  EXPECT_EQ(ReadUpTo(stream, 10), "abc");
  EXPECT_THROW(ReadUpTo(stream, 10), engine::IoError);
  EXPECT_EQ(stream.ReadByte(), -1);
  stream.Dispose();
  EXPECT_FALSE(inner->IsDisposed);
}

TEST(BufferedWriteStream, WritesWholeBuffers) {
  BufferPool::Reset();
  PieceStream inner;
  BufferedWriteStream stream(inner, 4096);
  stream.Write(std::vector<std::uint8_t>(10000));
  ASSERT_EQ(inner.Written.size(), 2u);
  EXPECT_EQ(inner.Written[1].size(), 4096u);
  EXPECT_EQ(stream.Position(), 1808);
  stream.Flush();
  stream.Flush();
  ASSERT_EQ(inner.Written.size(), 3u);
  EXPECT_EQ(inner.Written[2].size(), 1808u);
}

}  // namespace
}  // namespace net
