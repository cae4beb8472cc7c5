// The base of operators that listen to several streams or need a timer.
#pragma once

#include "engine/streams/alarm.h"
#include "engine/streams/source.h"

namespace engine {

class StreamJoint : public Relay {
 protected:
  StreamJoint() : _alarm(*this) {}

  // `index` identifies the stream in the functions below.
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

// A stream that makes a new J with these arguments for each subscription, and starts it.
template <class J, class... A>
AnyStream MakeJoint(A... arguments) {
  return MakeStream([arguments...](Slot& slot) {
    auto* joint = new J(arguments...);
    joint->Serve(slot);
    joint->Start();
  });
}

}  // namespace engine
