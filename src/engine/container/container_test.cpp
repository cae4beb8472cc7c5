/*
 * Runs containers on small services and checks which object each user gets, in what order services
 * are made, initialized, ended and deleted, and which errors wrong bindings raise. Order is
 * observed through a Diary that the services write to; it is declared before the container,
 * because services still write to it while the container is destroyed. Identity is checked by
 * comparing addresses.
 */
#include "engine/container/container.h"

#include <gmock/gmock.h>

#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/objects/stage.h"

namespace engine {
namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Property;
using testing::Throws;

// Matches an exception of type E whose message contains the text, so tests need not spell out
// whole messages.
template <class E>
auto ThrowsText(const char* text) {
  return Throws<E>(Property(&Error::what, HasSubstr(text)));
}

struct Diary {
  std::vector<std::string> lines;
};

struct Reminders {
  virtual ~Reminders() = default;
};
struct Saving {
  virtual ~Saving() = default;
};
// With several polymorphic bases, a Saving pointer can differ from the Wallet pointer, so lookups
// by base class depend on the cast stored with each contract.
struct Wallet final : Owner, Reminders, Saving, Initializable {
  explicit Wallet(Diary& d) : diary(&d) {
    diary->lines.push_back("wallet made");
    WhenEnded([this] { diary->lines.push_back("wallet ended"); });
  }
  ~Wallet() override { diary->lines.push_back("wallet gone"); }
  void Initialize() override { diary->lines.push_back("wallet ready"); }
  Diary* diary;
  int coins = 3;
};
// Asks for a const Wallet, which is looked up as plain Wallet.
struct Shop final : Owner {
  Shop(const Wallet& w, Diary& d) : wallet(&w), diary(&d) {
    diary->lines.push_back("shop made");
    WhenEnded([this] { diary->lines.push_back("shop ended"); });
  }
  ~Shop() { diary->lines.push_back("shop gone"); }
  const Wallet* wallet;
  Diary* diary;
};

TEST(Container, CreatesInitializesEndsAndDestroysInOrder) {
  Diary diary;
  {
    Container container;
    container.Bind<Diary>().From(diary);
    container.Bind<Shop>().NonLazy();
    container.Bind<Wallet>().OnlyAs<Reminders, Saving>();
    // Nobody asks for the int and it is not NonLazy, so it is never made.
    container.Bind<int>().From([] { return std::make_unique<int>(7); });
    EXPECT_THAT(diary.lines, ElementsAre());
    // Shop needs a Wallet, but OnlyAs has removed Wallet itself from the types that can be
    // requested.
    EXPECT_THAT([&] { container.Start(); }, ThrowsText<KeyMissingError>("Shop: engine::(anonymous namespace)::Wallet"));
    diary.lines.clear();

    // Makes Wallet available by forwarding to the object bound as Reminders. Returning a reference
    // keeps the container from owning, and deleting, the same object twice.
    container.Bind<Wallet>().From([](Reminders& r) -> Wallet& { return dynamic_cast<Wallet&>(r); });
    container.Start();
    EXPECT_EQ(&container.Get<Saving>(), static_cast<Saving*>(&container.Get<Wallet>())) << "one object for all";
    // Shop is bound first, but its constructor needs the wallet, which is therefore made before
    // it. Initialize follows once both exist.
    EXPECT_THAT(diary.lines, ElementsAre("wallet made", "shop made", "wallet ready"));
    diary.lines.clear();
  }
  EXPECT_THAT(diary.lines, ElementsAre("shop ended", "wallet ended", "shop gone", "wallet gone"));
}

struct Loader {
  std::string place;
};
// Covers three kinds of parameter: a named reference that must be bound, a pointer that may stay
// null, and the container that makes the object.
struct Browser {
  Browser(Named<Loader, "Local"> l, Loader* any, Container& c) : local(&*l), unnamed(any), container(&c) {}
  Loader* local;
  Loader* unnamed;
  Container* container;
};

TEST(Container, DistinguishesNamesUsersAndOuterContainers) {
  struct OnlineLoader : Loader {};
  Loader local{"here"}, own{"own"};
  OnlineLoader online;
  Container program;
  program.Bind<Loader>().Named("Local").From(local);
  // An OnlineLoader converts to Loader&, so From takes it as an existing object and not as a
  // function.
  program.Bind<Loader>().Named("Online").From(online);
  program.Bind<Browser>();
  Container scene(&program);
  scene.Bind<Loader>().From(own).OnlyFor<Browser>();
  scene.Bind<Browser>().Named("scene");

  EXPECT_EQ(&scene.Get<Loader>("Online"), &online);
  // The scene's own loader is visible to Browser alone, and the outer container has only named
  // ones.
  EXPECT_THAT([&] { scene.Get<Loader>(); }, ThrowsText<KeyMissingError>("Loader is not bound"));
  auto& inScene = scene.Get<Browser>("scene");
  EXPECT_EQ(inScene.local, &local);
  EXPECT_EQ(inScene.unnamed, &own);
  EXPECT_EQ(inScene.container, &scene);
  // The unnamed Browser is bound in the outer container and made there, so it cannot see the
  // scene's loader.
  auto& inProgram = scene.Get<Browser>();
  EXPECT_EQ(inProgram.unnamed, nullptr);
  EXPECT_EQ(inProgram.container, &program);
}

struct Chicken;
struct Egg {
  explicit Egg(Chicken&) {}
};
struct Chicken {
  explicit Chicken(Egg&) {}
};

TEST(Container, RejectsCyclesAndDuplicateBindings) {
  Container container;
  container.Bind<Egg>();
  container.Bind<Chicken>();
  // The full path is Egg needs Chicken needs Egg; the text matches up to the namespace of Chicken.
  EXPECT_THAT([&] { container.Get<Egg>(); }, ThrowsText<InvalidOperationError>("Egg needs engine"));
  EXPECT_THAT([&] { container.Get<Chicken>(); }, ThrowsText<InvalidOperationError>("Chicken needs engine"));

  container.Bind<Diary>();
  container.Bind<Diary>();
  // Start builds the index before making services, so the duplicate is found although nobody
  // requests a Diary.
  EXPECT_THAT([&] { container.Start(); }, ThrowsText<InvalidOperationError>("Diary is bound twice"));
}

struct Order {
  int count;
};
struct Parcel {
  Parcel(const Order& o, std::string l, Wallet& w) : count(o.count), label(std::move(l)), wallet(&w) {}
  int count;
  std::string label;
  Wallet* wallet;
};

TEST(Container, CreatesObjectsFromArgumentsAndServices) {
  Diary diary;
  Container container;
  container.Bind<Diary>().From(diary);
  container.Bind<Wallet>();
  const Order order{5};
  // Given values match by exact type: a bare literal would be a char array and not fill the
  // std::string parameter. The wallet comes from the container.
  const auto parcel = container.Make<Parcel>(order, std::string("fragile"));
  EXPECT_EQ(parcel->count, 5);
  EXPECT_EQ(parcel->label, "fragile");
  EXPECT_EQ(parcel->wallet, &container.Get<Wallet>());
}

struct Loading : Component {
  void Construct(Diary& d) {
    d.lines.push_back("construct");
    diary = &d;
  }
  // Relies on Construct having set the diary; MakeComponent holds back waking until then.
  void Awake() override { diary->lines.push_back("awake"); }
  Diary* diary = nullptr;
};

TEST(Container, GivesEachComponentItsOwnObject) {
  Stage stage;
  Diary diary;
  Container program;
  program.Bind<Diary>().From(diary);
  program.Bind<Loading>();
  auto& loading = program.Get<Loading>();
  EXPECT_EQ(&program.Get<Loading>(), &loading);
  EXPECT_THAT(diary.lines, ElementsAre("construct", "awake"));
  EXPECT_EQ(loading.Name(), "Loading");
  EXPECT_NE(&loading.GetObject().GetScene(), &Scenes::Active()) << "outlives scenes";

  loading.Destroy();
  stage.Step();
  // The entry still has the old pointer; the id stored beside it reveals that the component is
  // gone.
  EXPECT_THAT([&] { program.Get<Loading>(); },
              ThrowsText<MissingReferenceError>("Loading was requested after it was destroyed"));
}

}  // namespace
}  // namespace engine
