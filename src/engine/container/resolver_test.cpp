/*
 * Checks how Construct gets its parameters, using a plain table in place of a container.
 * CallConstruct reads the parameter types, asks the table for each and calls the base class's
 * Construct before the derived one.
 */
#include "engine/container/resolver.h"

#include <gmock/gmock.h>

#include <map>

#include "engine/base/errors.h"

namespace engine {
namespace {

using testing::HasSubstr;
using testing::Property;
using testing::Throws;

struct Loader {
  virtual ~Loader() = default;
};
struct Windows {};
struct Hints {};

// Keys join type name and identifier, so a named and an unnamed Loader are separate entries. The
// requesting user is ignored.
struct Table : Resolver {
  void* Find(const Request& request) override {
    const auto found = services.find(request.type.name() + std::string(request.name));
    return found == services.end() ? nullptr : found->second;
  }
  template <class T>
  void Add(T& service, const std::string& name = "") {
    services[typeid(T).name() + name] = &service;
  }
  std::map<std::string, void*> services;
};

// Derived classes inherit this list. For Step itself, the listed class is also the one that
// declares Construct, so it runs once.
struct Step {
  using ConstructFirst = Classes<Step>;
  void Construct(Windows& w) { windows = &w; }
  Windows* windows = nullptr;
};
struct LoadingStep : Step {
  void Construct(const Named<Loader, "Local">& l, Hints* h) {
    EXPECT_TRUE(windows) << "the base comes first";
    loader = &*l;
    hints = h;
    ++count;
  }
  Loader* loader = nullptr;
  Hints* hints = nullptr;
  int count = 0;
};

TEST(Resolver, PassesTheParametersOfConstructToBaseClassesFirst) {
  Table table;
  Loader loader, other;
  Windows windows;
  table.Add(windows);
  table.Add(other);
  table.Add(loader, "Local");

  // Inherits Construct without declaring one; it must still run just once, as count shows.
  struct Heir : LoadingStep {};
  Heir step;
  CallConstruct(step, table);
  EXPECT_EQ(step.windows, &windows);
  EXPECT_EQ(step.loader, &loader);
  EXPECT_EQ(step.hints, nullptr) << "a pointer can stay null";
  EXPECT_EQ(step.count, 1);

  Step plain;
  CallConstruct(plain, table);
  EXPECT_EQ(plain.windows, &windows);
  CallConstruct(loader, table);  // asks for nothing
}

TEST(Resolver, ReportsMissingBindings) {
  Table table;
  Windows windows;
  table.Add(windows);
  LoadingStep step;
  // Windows is bound, so the base's Construct succeeds and the error comes from LoadingStep's
  // named reference.
  EXPECT_THAT([&] { CallConstruct(step, table); },
              Throws<KeyMissingError>(Property(&Error::what, HasSubstr("Loader \"Local\" is not bound"))));
}

}  // namespace
}  // namespace engine
