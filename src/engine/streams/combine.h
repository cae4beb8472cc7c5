// Several streams in one.
//
//   CombineLatest(hasKey, isNear).Select([](bool a, bool b) { return a && b; })
//   Merge(left.Pressed, right.Pressed).Subscribe(*this, [this] { ... });
#pragma once

#include <utility>

#include "engine/streams/stream.h"
#include "engine/streams/stream_joint.h"

namespace engine {

AnyStream MergeAll(std::vector<AnyStream> sources);

template <class T, class... More>
Stream<T> Merge(const Stream<T>& first, const More&... more) {
  return Stream<T>(MergeAll({first, static_cast<const Stream<T>&>(more)...}));
}
template <class T>
Stream<T> Merge(const std::vector<Stream<T>>& sources) {
  return Stream<T>(MergeAll({sources.begin(), sources.end()}));
}

class LatestJoint : public StreamJoint {
 public:
  explicit LatestJoint(std::vector<AnyStream> sources) : _sources(std::move(sources)) {}
  void Start();

 protected:
  virtual void Keep(int index, const void* value) = 0;
  virtual void Emit() = 0;

 private:
  void OnInput(int index, const void* value) override;
  void OnInputCompleted(int index) override;

  std::vector<AnyStream> _sources;
  unsigned _silent = 0, _open = 0;  // a bit for each source
};

namespace detail {

template <class... T>
class Latest final : public LatestJoint {
 public:
  using LatestJoint::LatestJoint;

 private:
  void Keep(int index, const void* value) override { KeepIn(index, value, std::index_sequence_for<T...>()); }
  template <std::size_t... I>
  void KeepIn(int index, const void* value, std::index_sequence<I...>) {
    ((index == I ? void(std::get<I>(_values) = *static_cast<const T*>(value)) : void()), ...);
  }
  void Emit() override {
    const std::tuple<T...> now = _values;  // a copy: a handler may publish newer ones
    OnNext(&now);
  }

  std::tuple<T...> _values;
};

}  // namespace detail

// Emits the latest values of all sources at each change, once every source has emitted. A source that has completed
// keeps its last value.
template <class... T>
Stream<std::tuple<T...>> CombineLatest(const Stream<T>&... sources) {
  return Stream<std::tuple<T...>>(MakeJoint<detail::Latest<T...>>(std::vector<AnyStream>{sources...}));
}

}  // namespace engine
