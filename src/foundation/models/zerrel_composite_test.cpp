/*
 * Checks how holders are shared, joined to several objects, and released. Two holder types act on
 * two objects of a stage: Heat counts its destructions and records what it sees, and Weight shows
 * that types are kept apart. The registry outlives a single test, and so does the static counter,
 * which the fixture resets.
 */
#include "foundation/models/zerrel_composite.h"

#include <gmock/gmock.h>

#include "engine/base/errors.h"
#include "engine/objects/stage.h"
#include "engine/streams/property.h"

namespace foundation {
namespace {

using namespace engine;
using testing::ElementsAre;
using Z = ZerrelExtensions;

struct Heat : ZerrelCompositeOf<Heat> {
  ~Heat() override { ++destroyed; }
  void Initialize() override {
    // Recorded here to show that the scopes are attached before Initialize runs.
    scopesAtStart = Scopes().size();
    Degrees.Subscribe(*this, [this](int now) { seen = now; });
  }
  Property<int> Degrees;
  std::size_t scopesAtStart = 0;
  int seen = 0;
  static inline int destroyed = 0;
};
struct Weight : ZerrelCompositeOf<Weight> {};

struct ZerrelCompositeTest : testing::Test {
  ZerrelCompositeTest() { Heat::destroyed = 0; }
  Stage stage;
  GameObject &lamp = GameObject::Create("lamp"), &stove = GameObject::Create("stove");
};

TEST_F(ZerrelCompositeTest, ComponentsOfAnObjectShareOnePerTypeAndKey) {
  struct Part : Component {};
  const auto heat = Z::FromComponent<Heat>(lamp.Add<Part>());
  EXPECT_EQ(heat->scopesAtStart, 1u);
  EXPECT_EQ(Z::FromComponent<Heat>(lamp.Add<Part>()), heat);
  EXPECT_EQ(Z::ForComponentGameObject<Heat>(lamp.Add<Part>()), heat);
  // No key, "inner" and the empty string are three different keys, so these requests create
  // separate holders.
  EXPECT_NE(Z::FromSingle<Heat>(lamp, "inner"), heat);
  EXPECT_NE(Z::FromSingle<Heat>(lamp, ""), heat);
  EXPECT_NE(Z::FromSingle<Heat>(stove), heat);
  EXPECT_EQ(Z::ForwardGameObject<Weight>(lamp), nullptr);
}

TEST_F(ZerrelCompositeTest, SeveralObjectsCanShareOne) {
  const auto heat = Z::FromSingle<Heat>(stove);
  EXPECT_EQ(Z::ForwardPair<Heat>({lamp, stove}), heat);
  EXPECT_EQ(Z::ForwardGameObject<Heat>(lamp), heat);
  // The holder was found through the stove, so the stove stays first although the request named
  // the lamp first.
  EXPECT_THAT(heat->Scopes(), ElementsAre(Ref(stove), Ref(lamp)));
  EXPECT_FALSE(heat->AddScope(lamp));
  const auto weight = heat->GetOrCreateSibling<Weight>();
  EXPECT_THAT(weight->Scopes(), ElementsAre(Ref(stove), Ref(lamp)));
  EXPECT_EQ(Z::ForwardGameObject<Weight>(lamp), weight);
}

TEST_F(ZerrelCompositeTest, IsDestroyedWithTheLastOfItsObjects) {
  // A weak pointer, so that only the registry keeps the holder alive while the lamp goes.
  std::weak_ptr<Heat> heat = Z::ForwardPair<Heat>({lamp, stove});
  lamp.Destroy();
  stage.Step();
  EXPECT_EQ(Z::ForwardGameObject<Heat>(stove), heat.lock());
  heat.lock()->Degrees.Set(20);
  EXPECT_EQ(heat.lock()->seen, 20);

  // Without this reference the end of the stove would destroy the holder, and `destroyed` would be
  // 1.
  const auto kept = heat.lock();
  stove.Destroy();
  stage.Step();
  kept->Degrees.Set(30);  // components may still hold it, but it no longer reacts
  EXPECT_EQ(kept->seen, 20);
  EXPECT_EQ(Heat::destroyed, 0);
}

TEST_F(ZerrelCompositeTest, AClearedOneIsReplacedAtTheNextRequest) {
  // The temporary shared pointer is gone after this line, which leaves the registry as the owner.
  // Clear therefore deletes the object, and `old` must not be used after it.
  Heat* const old = Z::FromSingle<Heat>(lamp).get();
  old->Clear();  // the last reference
  EXPECT_EQ(Heat::destroyed, 1);
  EXPECT_EQ(Z::ForwardGameObject<Heat>(lamp), nullptr);
  EXPECT_NE(Z::FromSingle<Heat>(lamp), nullptr);
}

TEST_F(ZerrelCompositeTest, TheProgramItselfIsAScope) {
  const auto heat = Heat::GetOrCreate({Heat::DefaultScope}, "program");
  EXPECT_EQ(Heat::Find(Heat::DefaultScope, "program"), heat);
  // No stage ends the program's scope, so without this the holder would stay registered after the
  // test.
  heat->Clear();
  EXPECT_EQ(Heat::Find(nullptr, "program"), nullptr);
}

TEST_F(ZerrelCompositeTest, ADestroyedObjectSharesNoState) {
  const Ref<GameObject> gone = lamp;
  lamp.Destroy();
  stage.Step();
  // No holder is found, so a new one is made; AddScope then throws, and the unfinished holder is
  // released.
  EXPECT_THROW(Heat::GetOrCreate({gone}), MissingReferenceError);
}

}  // namespace
}  // namespace foundation
