/*
 * Joins several sources into one stream, either by counting down those still open or by tracking
 * in bit masks which have yet to emit or complete.
 */
#include "engine/streams/combine.h"

namespace engine {
namespace {

class MergeJoint final : public StreamJoint {
 public:
  explicit MergeJoint(std::vector<AnyStream> sources) : _sources(std::move(sources)), _open(_sources.size()) {}
  void Start() {
    for (const AnyStream& source : _sources) Listen(0, source);
    if (_sources.empty()) Complete();
  }

 private:
  void OnInput(int, const void* value) override { OnNext(value); }
  void OnInputCompleted(int) override {
    if (--_open == 0) Complete();
  }

  // Must stay before _open, whose initializer reads its size.
  std::vector<AnyStream> _sources;
  std::size_t _open;
};

}  // namespace

AnyStream MergeAll(std::vector<AnyStream> sources) { return MakeJoint<MergeJoint>(std::move(sources)); }

void LatestJoint::Start() {
  const int count = static_cast<int>(_sources.size());
  // Three sources give 7, one bit each; set before any Listen(), so that an early input finds its
  // bit.
  _silent = _open = (1u << count) - 1;
  for (int i = 0; i < count; ++i) Listen(i, _sources[i]);
}

void LatestJoint::OnInput(int index, const void* value) {
  Keep(index, value);
  _silent &= ~(1u << index);
  if (_silent == 0) Emit();
}

void LatestJoint::OnInputCompleted(int index) {
  const unsigned bit = 1u << index;
  _open &= ~bit;
  // A source that ends while silent leaves the set of values incomplete for good, so nothing could
  // be emitted any more.
  if (_open == 0 || (_silent & bit) != 0) Complete();
}

}  // namespace engine
