/*
 * Gives each stream that a joint listens to its own slot, which forwards to the joint under an
 * index.
 */
#include "engine/streams/stream_joint.h"

namespace engine {

struct StreamJoint::Input final : Slot {
  Input(StreamJoint& joint, int index) : joint(joint), index(index) {}
  void OnNext(const void* value) override {
    if (!joint.HasEnded()) joint.OnInput(index, value);
  }
  void OnCompleted() override {
    if (!joint.HasEnded()) joint.OnInputCompleted(index);
  }
  void OnError(const std::exception_ptr& error) override {
    if (!joint.HasEnded()) joint.OnInputFailed(error);
  }
  StreamJoint& joint;
  int index;
};

void StreamJoint::Listen(int index, const AnyStream& stream) {
  auto* input = new Input(*this, index);
  // Owned before it connects: a first value may already end the joint, and the input must then end
  // too.
  Own(*input);
  stream.Connect(*input);
}

void StreamJoint::Forget(int index) {
  for (Link* link = _feeders.Next(); link != &_feeders; link = link->Next()) {
    auto* input = static_cast<Input*>(link);  // nothing else feeds a joint
    // Returns at once, as ending the input takes it out of the ring being walked.
    if (input->index == index) return input->End();
  }
}

}  // namespace engine
