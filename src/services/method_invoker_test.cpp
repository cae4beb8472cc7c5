/*
 * Checks that a derived class's list is searched before that of its base, that methods whose
 * parameters do not fit are passed over, and that a call without a match or an object throws. The
 * listed methods are private, and both classes have a Name, so the order of the lists decides.
 */
#include "services/method_invoker.h"

#include <gtest/gtest.h>

namespace services {
namespace {

class Thing {
 public:
  static auto Methods() { return MethodList(Method("name", &Thing::Name), Method("weight", &Thing::Weight)); }

 private:
  std::string Name() { return "thing"; }
  int Weight() const { return 3; }
};

class Door : public Thing {
 public:
  static auto Methods() {
    return MethodList(Method("name", &Door::Name), Method("open", &Door::Open), Method("open", &Door::OpenBy),
                      Thing::Methods());
  }
  float width = 0;

 private:
  std::string Name() { return "door"; }
  void Open() { width = 1; }
  void OpenBy(float by) { width += by; }
};

TEST(MethodInvoker, FindsTheNearestMethodThatTakesTheArguments) {
  Door door;
  EXPECT_EQ(std::any_cast<std::string>(MethodInvoker::Invoke(&door, "name")), "door");
  EXPECT_EQ(std::any_cast<int>(MethodInvoker::Invoke(&door, "weight")), 3);
  EXPECT_FALSE(MethodInvoker::Invoke(&door, "open").has_value());
  MethodInvoker::Invoke(&door, "open", 0.5f);
  // Open has set 1 and OpenBy has added 0.5: the arguments chose between the two.
  EXPECT_EQ(door.width, 1.5f);
  EXPECT_THROW(MethodInvoker::Invoke(&door, "close"), engine::KeyMissingError);
  EXPECT_THROW(MethodInvoker::Invoke(&door, "open", std::string("wide")), engine::KeyMissingError);
  EXPECT_THROW(MethodInvoker::Invoke(static_cast<Door*>(nullptr), "open"), engine::ArgumentAbsentError);
}

}  // namespace
}  // namespace services
