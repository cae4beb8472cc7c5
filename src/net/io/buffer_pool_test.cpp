#include "net/io/buffer_pool.h"

#include <gmock/gmock.h>

#include "engine/base/clock.h"
#include "engine/base/errors.h"

namespace net {
namespace {

using engine::Clock;
using engine::TimeSpan;

class BufferPoolTest : public testing::Test {
 protected:
  BufferPoolTest() {
    Clock::Freeze();
    BufferPool::Reset();
  }
  ~BufferPoolTest() override {
    BufferPool::Reset();
    Clock::Unfreeze();
  }

  // Makes the pool hold one array of each size.
  static void Fill(std::initializer_list<int> sizes) {
    std::vector<PooledBuffer> buffers;
    for (const int size : sizes) buffers.push_back(BufferPool::Get(size, false));
  }
};

TEST_F(BufferPoolTest, NewArraysAreRoundedOnceThePoolIsInUse) {
  EXPECT_EQ(BufferPool::Get(300).Capacity(), 300u);
  BufferPool::Reset();
  Fill({10});
  std::vector<PooledBuffer> kept;
  const struct {
    int size;
    bool allowLarger;
    std::size_t capacity;
  } cases[] = {{300, true, 512}, {100, true, 256}, {256, true, 256}, {300, false, 300}};
  for (const auto& [size, allowLarger, capacity] : cases) {
    const auto& buffer = kept.emplace_back(BufferPool::Get(size, allowLarger));
    EXPECT_EQ(buffer.Size(), static_cast<std::size_t>(size));
    EXPECT_EQ(buffer.Capacity(), capacity) << size;
  }
}

TEST_F(BufferPoolTest, ReturnsTheSmallestArrayThatFits) {
  Fill({4096, 1024});
  {
    const auto exact = BufferPool::Get(1000, false);
    EXPECT_EQ(exact.Capacity(), 1000u);
    EXPECT_EQ(BufferPool::PooledBytes(), 5120);
  }
  const auto larger = BufferPool::Get(1001);
  EXPECT_EQ(larger.Capacity(), 1024u);
  EXPECT_EQ(larger.Size(), 1001u);
}

TEST_F(BufferPoolTest, ReturnsTheNewestArrayFirst) {
  auto first = BufferPool::Get(64), second = BufferPool::Get(64);
  const auto* firstData = first.Data();
  const auto* secondData = second.Data();
  first.Release();
  second.Release();
  const auto newest = BufferPool::Get(64), oldest = BufferPool::Get(64);
  EXPECT_EQ(newest.Data(), secondData);
  EXPECT_EQ(oldest.Data(), firstData);
}

TEST_F(BufferPoolTest, AnArrayIsReturnedOnceEvenIfItsHandleWasMoved) {
  auto buffer = BufferPool::Get(100);
  auto moved = std::move(buffer);
  buffer.Release();
  EXPECT_EQ(BufferPool::PooledBytes(), 0);
  moved = BufferPool::Get(0);
  EXPECT_EQ(BufferPool::PooledBytes(), 100);
}

TEST_F(BufferPoolTest, CanBeSwitchedOff) {
  BufferPool::Settings settings;
  settings.enabled = false;
  BufferPool::Reset(settings);
  Fill({300});
  EXPECT_EQ(BufferPool::PooledBytes(), 0);
  EXPECT_EQ(BufferPool::Get(100).Capacity(), 100u);
}

TEST_F(BufferPoolTest, HoldsNoMoreThanItsLimit) {
  BufferPool::Settings settings;
  settings.maximumPoolSize = 1000;
  BufferPool::Reset(settings);
  Fill({600, 500, 400});  // returned to the pool in this order: the second does not fit, the third just does
  EXPECT_EQ(BufferPool::PooledBytes(), 1000);
}

TEST_F(BufferPoolTest, FreesUnusedArrays) {
  Fill({300});
  Clock::Advance(TimeSpan::FromSeconds(2));
  Fill({400});
  Clock::Advance(TimeSpan::FromSeconds(29));
  BufferPool::Maintain();
  EXPECT_EQ(BufferPool::PooledBytes(), 400);
  EXPECT_THAT(BufferPool::GetStatistics(true), testing::Not(testing::HasSubstr("300 bytes")));

  Clock::Advance(TimeSpan::FromSeconds(9));  // too early for the next maintenance
  BufferPool::Maintain();
  EXPECT_EQ(BufferPool::PooledBytes(), 400);
  Clock::Advance(TimeSpan::FromSeconds(1));
  BufferPool::Maintain();
  EXPECT_EQ(BufferPool::PooledBytes(), 0);
}

TEST_F(BufferPoolTest, ResizingKeepsTheContent) {
  auto buffer = BufferPool::Get(3);
  std::ranges::copy(AsBytes("abc"), buffer.Data());
  BufferPool::Resize(buffer, 1000);
  EXPECT_EQ(buffer.Size(), 1000u);
  EXPECT_EQ(AsText(buffer.First(3)), "abc");
  BufferPool::Resize(buffer, 2, false);
  EXPECT_EQ(buffer.Capacity(), 2u);
  EXPECT_EQ(AsText(buffer), "ab");
  EXPECT_THROW(BufferPool::Resize(buffer, -1), engine::OutOfRangeError);
  EXPECT_EQ(AsText(buffer), "ab");
}

}  // namespace
}  // namespace net
