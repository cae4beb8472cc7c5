/*
 * Checks that a head written through the wrapper and a prepared content stream are read as one run
 * of 6 + 7 = 13 bytes, then end.
 */
#include "net/io/wrapped_write_stream.h"

#include <gtest/gtest.h>

#include "net/io/pooled_memory_stream.h"
#include "net/io/testing.h"

namespace net {
namespace {

TEST(WrappedWriteStream, ReadsAHeaderAndAFileAsOneStream) {
  const auto content = std::make_shared<PooledMemoryStream>();
  content->Write(AsBytes("content"));
  // Rewound here because a seek on the wrapper reaches only its current stream, the head.
  content->Seek(0);
  WrappedWriteStream stream({std::make_shared<PooledMemoryStream>(), content});
  stream.Write(AsBytes("head\r\n"));
  stream.Seek(0);
  EXPECT_EQ(stream.Length(), 13);

  std::uint8_t buffer[100];
  ASSERT_EQ(stream.Read(buffer), 13);
  EXPECT_EQ(AsText(ByteView(buffer).first(13)), "head\r\ncontent");
  EXPECT_EQ(stream.Read(buffer), -1);
}

}  // namespace
}  // namespace net
