/*
 * Checks the stream through its public calls: where reads and writes land, how capacity grows,
 * what unwritten bytes look like, and what fails. The buffer pool is shared by all streams of the
 * process, so the tests that depend on its contents reset it first.
 */
#include "net/io/pooled_memory_stream.h"

#include <gtest/gtest.h>

#include "engine/base/errors.h"
#include "net/io/testing.h"

namespace net {
namespace {

TEST(PooledMemoryStream, ReadsBackWhatWasWritten) {
  PooledMemoryStream stream;
  stream.Write(AsBytes("hello world"));
  // Five back from the end of 11 bytes is position 6, so the "W" replaces the "w" and the length
  // stays 11.
  stream.Seek(-5, SeekOrigin::End);
  stream.Write(AsBytes("W"));
  stream.Seek(0);
  EXPECT_EQ(stream.ReadByte(), 'h');
  EXPECT_EQ(ReadAll(stream, 3), "ello World");
  EXPECT_EQ(stream.ReadByte(), -1);
  EXPECT_EQ(AsText(stream.ToArray()), "hello World");
}

TEST(PooledMemoryStream, GrowsInPowersOfTwo) {
  BufferPool::Reset();
  PooledMemoryStream stream;
  EXPECT_EQ(stream.Capacity(), 0);
  stream.WriteByte(1);
  EXPECT_EQ(stream.Capacity(), 256);
  // 1 + 299 = 300 bytes no longer fit into 256.
  stream.Write(std::vector<std::uint8_t>(299));
  EXPECT_EQ(stream.Capacity(), 512);

  BufferPool::Reset();
  PooledMemoryStream odd(1000);
  // One byte more than the requested 1000 must give 2048, although 1024 would hold it.
  odd.SetLength(1001);
  EXPECT_EQ(odd.Capacity(), 2048);
}

// Pooled arrays contain data of other connections.
TEST(PooledMemoryStream, NeverShowsOldBytes) {
  BufferPool::Reset();
  {
    PooledMemoryStream other;
    // A nonzero pattern, so that leftovers in a reused buffer of this size would fail the checks
    // for zeros below.
    other.Write(std::vector<std::uint8_t>(256, 0xAA));
  }
  PooledMemoryStream stream(256);
  stream.SetLength(100);
  // Skips from length 100 to 200. The gap must read as zeros, and the write makes the length 201.
  stream.Seek(200);
  stream.WriteByte(1);
  auto expected = std::string(200, '\0') + '\1';
  EXPECT_EQ(AsText(stream.Content()), expected);

  // Shrinking pulls the position back from 201 to 10. Growing again must not bring back the 1 at
  // index 200.
  stream.SetLength(10);
  EXPECT_EQ(stream.Position(), 10);
  stream.SetLength(201);
  EXPECT_EQ(AsText(stream.Content()), std::string(201, '\0'));
}

TEST(PooledMemoryStream, RejectsInvalidPositionsAndStaysUnchanged) {
  PooledMemoryStream stream;
  stream.Write(AsBytes("abc"));
  EXPECT_THROW(stream.Seek(-1), engine::IoError);
  EXPECT_THROW(stream.Seek(-4, SeekOrigin::End), engine::IoError);
  EXPECT_THROW(stream.Seek(INT64_MAX), engine::OutOfRangeError);
  EXPECT_THROW(stream.SetLength(-1), engine::OutOfRangeError);
  EXPECT_THROW(stream.SetCapacity(2), engine::OutOfRangeError);
  EXPECT_THROW(PooledMemoryStream(-1), engine::OutOfRangeError);
  EXPECT_EQ(stream.Position(), 3);
  // A position far beyond the end is accepted; the write there is what fails, and it must leave
  // the length at 3.
  stream.Seek(INT32_MAX);
  EXPECT_THROW(stream.WriteByte(1), engine::OutOfRangeError);
  EXPECT_EQ(stream.Length(), 3);
}

TEST(PooledMemoryStream, IsUnusableAfterDisposal) {
  PooledMemoryStream stream;
  stream.Write(AsBytes("abc"));
  stream.Dispose();
  stream.Dispose();
  EXPECT_THROW(stream.ReadByte(), engine::ObjectDisposedError);
  EXPECT_THROW(stream.WriteByte(1), engine::ObjectDisposedError);
  EXPECT_THROW(stream.Seek(0), engine::ObjectDisposedError);
  // Unlike reading and seeking, this does not throw after disposal.
  EXPECT_TRUE(stream.ToArray().IsEmpty());
}

}  // namespace
}  // namespace net
