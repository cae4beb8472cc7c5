// The base of operators that listen to several streams or to the time.
#pragma once

#include "engine/streams/alarm.h"
#include "engine/streams/source.h"

namespace engine {

class StreamJoint : public Relay {
 protected:
  StreamJoint() : _alarm(*this) {}

  // What arrives is told apart by `index`.
  void Listen(int index, const AnyStream& stream);
  void Forget(int index);

  virtual void OnInput(int index, const void* value) = 0;
  virtual void OnInputCompleted(int index) = 0;
  virtual void OnInputFailed(const std::exception_ptr& error) { Fail(error); }
  virtual void OnAlarm() {}

  class OwnAlarm final : public Alarm {
   public:
    explicit OwnAlarm(StreamJoint& joint) : _joint(joint) {}

   private:
    void Ring() override {
      if (!_joint.HasEnded()) _joint.OnAlarm();
    }
    StreamJoint& _joint;
  };
  OwnAlarm _alarm;

 private:
  struct Input;
};

// A stream whose every subscription is a J of its own, made with these arguments and started.
template <class J, class... A>
AnyStream MakeJoint(A... arguments) {
  return MakeStream([arguments...](Slot& slot) {
    auto* joint = new J(arguments...);
    joint->Serve(slot);
    joint->Start();
  });
}

}  // namespace engine
