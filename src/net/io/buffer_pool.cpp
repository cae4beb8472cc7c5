#include "net/io/buffer_pool.h"

#include <fmt/format.h>

#include <algorithm>
#include <bit>
#include <cstring>
#include <map>
#include <mutex>
#include <optional>
#include <vector>

#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "net/io/settings.h"

namespace net {
namespace {

struct ReleasedBuffer {
  std::unique_ptr<std::uint8_t[]> array;
  double releasedAt;  // steady seconds
};

struct Pool {
  std::mutex lock;
  BufferPool::Settings settings;
  std::map<std::int64_t, std::vector<ReleasedBuffer>> sizeClasses;  // each sorted oldest first
  std::int64_t pooledBytes = 0;
  std::int64_t reuseCount = 0;
  std::int64_t releaseCount = 0;
  std::optional<double> lastMaintenance;

  // Takes the newest array, which may still be in the CPU cache, from the smallest class that fits.
  std::unique_ptr<std::uint8_t[]> Take(std::int64_t& size, bool allowLarger) {
    for (auto at = sizeClasses.lower_bound(size); at != sizeClasses.end(); ++at) {
      if (at->first != size && !allowLarger) break;
      if (at->second.empty()) continue;
      size = at->first;
      auto array = std::move(at->second.back().array);
      at->second.pop_back();
      pooledBytes -= size;
      ++reuseCount;
      return array;
    }
    return nullptr;
  }

  std::string Statistics(bool showEmptySizeClasses) const {
    std::string text = fmt::format("reused: {}\nreleased: {}\nbytes held: {}\nsizes: {}\n", reuseCount, releaseCount,
                                   pooledBytes, sizeClasses.size());
    for (const auto& [size, buffers] : sizeClasses) {
      if (showEmptySizeClasses || !buffers.empty()) text += fmt::format("{} bytes: {}\n", size, buffers.size());
    }
    return text;
  }
};

// Never destroyed: connection threads outlive main.
Pool& ThePool() {
  static auto* pool = new Pool;
  return *pool;
}

}  // namespace

void PooledBuffer::SetSize(std::size_t size) {
  if (size > _capacity) {
    throw engine::OutOfRangeError(fmt::format("{} bytes do not fit into a buffer of {}", size, _capacity));
  }
  _size = size;
}

void PooledBuffer::Release() noexcept {
  auto array = std::move(_array);
  const auto length = static_cast<std::int64_t>(std::exchange(_capacity, 0));
  _size = 0;
  if (!array) return;
  try {
    BufferPool::Store(std::move(array), length);
  } catch (const std::exception&) {
    // No memory to keep it in the pool, so it is freed.
  }
}

PooledBuffer BufferPool::Get(std::int64_t size, bool allowLarger) {
  if (size < 0) throw engine::OutOfRangeError(fmt::format("a buffer cannot have {} bytes", size));
  if (size == 0) return {};

  std::int64_t capacity = size;
  std::unique_ptr<std::uint8_t[]> array;
  {
    Pool& pool = ThePool();
    const std::lock_guard guard(pool.lock);
    if (pool.settings.enabled && !pool.sizeClasses.empty()) {
      array = pool.Take(capacity, allowLarger);
      if (!array && allowLarger) {
        const auto least = std::max(size, pool.settings.minimumSize);
        capacity = static_cast<std::int64_t>(std::bit_ceil(static_cast<std::uint64_t>(least)));
      }
    }
  }
  if (!array) array = std::make_unique_for_overwrite<std::uint8_t[]>(static_cast<std::size_t>(capacity));
  return {std::move(array), static_cast<std::size_t>(capacity), static_cast<std::size_t>(size)};
}

void BufferPool::Store(std::unique_ptr<std::uint8_t[]> array, std::int64_t length) {
  Pool& pool = ThePool();
  const std::lock_guard guard(pool.lock);
  if (!pool.settings.enabled || length > pool.settings.maximumBufferSize) return;
  if (pool.pooledBytes + length > pool.settings.maximumPoolSize) return;
  pool.sizeClasses[length].push_back({std::move(array), engine::Clock::SteadySeconds()});
  pool.pooledBytes += length;
  ++pool.releaseCount;
}

void BufferPool::Resize(PooledBuffer& buffer, std::int64_t newSize, bool allowLarger) {
  if (allowLarger && newSize >= 0 && static_cast<std::uint64_t>(newSize) <= buffer.Capacity()) {
    buffer.SetSize(static_cast<std::size_t>(newSize));
    return;
  }
  PooledBuffer resized = Get(newSize, allowLarger);
  const auto kept = std::min(buffer.Size(), resized.Size());
  if (kept > 0) std::memcpy(resized.Data(), buffer.Data(), kept);
  buffer = std::move(resized);
}

void BufferPool::Maintain() {
  const auto logger = HttpSettings::GetLogger();
  const bool isVerbose = logger->IsVerbose();
  std::string before, after;
  {
    Pool& pool = ThePool();
    const std::lock_guard guard(pool.lock);
    const double now = engine::Clock::SteadySeconds();
    if (!pool.settings.enabled) return;
    if (pool.lastMaintenance && now < *pool.lastMaintenance + pool.settings.maintenanceInterval.TotalSeconds()) return;
    pool.lastMaintenance = now;
    if (isVerbose) before = pool.Statistics(true);

    const double cutOff = now - pool.settings.maxIdleAge.TotalSeconds();
    for (auto& [size, buffers] : pool.sizeClasses) {
      const auto count = std::erase_if(buffers, [&](const auto& buffer) { return buffer.releasedAt < cutOff; });
      pool.pooledBytes -= size * static_cast<std::int64_t>(count);
    }
    std::erase_if(pool.sizeClasses, [](const auto& entry) { return entry.second.empty(); });
    if (isVerbose) after = pool.Statistics(true);
  }
  if (!isVerbose) return;
  logger->Information("BufferPool", "before maintenance:\n" + before);
  logger->Information("BufferPool", "after maintenance:\n" + after);
}

std::string BufferPool::GetStatistics(bool showEmptySizeClasses) {
  const std::lock_guard guard(ThePool().lock);
  return ThePool().Statistics(showEmptySizeClasses);
}

std::int64_t BufferPool::PooledBytes() {
  const std::lock_guard guard(ThePool().lock);
  return ThePool().pooledBytes;
}

void BufferPool::Reset(const Settings& settings) {
  Pool& pool = ThePool();
  const std::lock_guard guard(pool.lock);
  pool.settings = settings;
  pool.sizeClasses.clear();
  pool.pooledBytes = pool.reuseCount = pool.releaseCount = 0;
  pool.lastMaintenance.reset();
}

}  // namespace net
