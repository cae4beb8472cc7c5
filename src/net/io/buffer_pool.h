// Recycled byte arrays, so that a steady download allocates almost nothing.
//
//   PooledBuffer buffer = BufferPool::Get(8192);
//   const auto count = stream.Read(buffer);
//   Use(buffer.First(count));
//
// The array returns to the pool when its PooledBuffer is destroyed. It may be longer than requested: Size() is the
// requested size, Capacity() that of the whole array. The contents are uninitialized.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <utility>

#include "engine/base/date_time.h"
#include "net/io/bytes.h"

namespace net {

class PooledBuffer {
 public:
  PooledBuffer() = default;  // empty, without an array
  PooledBuffer(PooledBuffer&& other) noexcept { Swap(other); }
  PooledBuffer& operator=(PooledBuffer&& other) noexcept {
    PooledBuffer(std::move(other)).Swap(*this);
    return *this;
  }
  ~PooledBuffer() { Release(); }

  std::uint8_t* Data() { return _array.get(); }
  const std::uint8_t* Data() const { return _array.get(); }
  std::size_t Size() const { return _size; }
  std::size_t Capacity() const { return _capacity; }
  bool IsEmpty() const { return _size == 0; }

  operator ByteSpan() { return {Data(), _size}; }
  operator ByteView() const { return {Data(), _size}; }
  ByteSpan First(std::size_t count) { return ByteSpan(*this).first(count); }
  ByteView First(std::size_t count) const { return ByteView(*this).first(count); }
  std::uint8_t& operator[](std::size_t index) { return _array[index]; }
  std::uint8_t operator[](std::size_t index) const { return _array[index]; }

  void SetSize(std::size_t size);  // up to the capacity; throws OutOfRangeError beyond it
  void Release() noexcept;         // returns the array to the pool now

 private:
  friend class BufferPool;
  PooledBuffer(std::unique_ptr<std::uint8_t[]> array, std::size_t capacity, std::size_t size)
      : _array(std::move(array)), _capacity(capacity), _size(size) {}
  void Swap(PooledBuffer& other) noexcept {
    std::swap(_array, other._array);
    std::swap(_capacity, other._capacity);
    std::swap(_size, other._size);
  }

  std::unique_ptr<std::uint8_t[]> _array;
  std::size_t _capacity = 0;
  std::size_t _size = 0;
};

// The shared pool. Thread-safe.
class BufferPool {
 public:
  struct Settings {
    bool enabled = true;
    engine::TimeSpan maxIdleAge = engine::TimeSpan(30 * engine::TimeSpan::TicksPerSecond);
    engine::TimeSpan maintenanceInterval = engine::TimeSpan(10 * engine::TimeSpan::TicksPerSecond);
    std::int64_t minimumSize = 256;  // for new arrays, unless the exact size was requested
    std::int64_t maximumBufferSize = INT64_MAX;
    std::int64_t maximumPoolSize = 10 * 1024 * 1024;
  };

  static PooledBuffer Get(std::int64_t size, bool allowLarger = true);

  // Changes the size and keeps as much of the content as fits. May move it to another array.
  static void Resize(PooledBuffer& buffer, std::int64_t newSize, bool allowLarger = true);

  static void Maintain();  // call once a frame; frees arrays that have been idle for too long
  static std::string GetStatistics(bool showEmptySizeClasses);

  static std::int64_t PooledBytes();
  static void Reset(const Settings& settings);  // for tests: empties the pool
  static void Reset() { Reset(Settings()); }

 private:
  friend class PooledBuffer;
  static void Store(std::unique_ptr<std::uint8_t[]> array, std::int64_t length);
};

}  // namespace net
