#include "foundation/models/quiet_gate.h"

#include "engine/streams/stream_joint.h"

namespace foundation {

using namespace engine;

namespace {

class QuietGateJoint final : public StreamJoint {
 public:
  QuietGateJoint(AnyStream source, Duration quiet) : _source(std::move(source)), _quiet(quiet) {}
  void Start() { Listen(0, _source); }

 private:
  void OnInput(int, const void* value) override {
    const bool isOpen = !_alarm.IsSet();
    _alarm.Set(_quiet);
    if (isOpen) OnNext(value);
  }
  void OnInputCompleted(int) override { Complete(); }

  AnyStream _source;
  Duration _quiet;
};

}  // namespace

AnyStream detail::QuietGate(const AnyStream& source, Duration quiet) {
  return MakeJoint<QuietGateJoint>(source, quiet);
}

}  // namespace foundation
