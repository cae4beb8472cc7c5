/*
 * Makes a service on first request and hands out the same object afterwards. A lookup indexes the
 * bindings by requested type, chooses one, makes its service if needed and casts it, or else turns
 * to the outer container. Services made before Start has finished wait in a queue for Initialize;
 * later ones are initialized right after they are made. A new binding clears the index, so the
 * next lookup rebuilds it.
 */
#include "engine/container/container.h"

#include <fmt/format.h>

#include <algorithm>
#include <ranges>

#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/base/type_name.h"

namespace engine {
namespace {

std::string Describe(const detail::Entry& entry) {
  return fmt::format("{}{}", TypeName(*entry.type), entry.name.empty() ? "" : fmt::format(" \"{}\"", entry.name));
}

// An entry with onlyFor stays hidden from requests without a user, such as a direct Get.
bool IsFor(const detail::Entry& entry, const Request& request) {
  return entry.name == request.name && (!entry.onlyFor || (request.user && *entry.onlyFor == *request.user));
}

}  // namespace

Container::Container(Container* outer) : _outer(outer) { Bind<Container>().From(*this); }

Container::~Container() {
  for (auto& kept : std::views::reverse(_kept)) {
    if (kept.end) kept.end(kept.service);
  }
  while (!_kept.empty()) {
    const auto last = _kept.back();
    // Removed first, so the list no longer holds a service while its destructor runs.
    _kept.pop_back();
    last.destroy(last.service);
  }
}

void Container::Start() {
  if (_places.empty()) Index();  // detects duplicate bindings
  for (std::size_t i = 0; i < _entries.size(); ++i) {
    if (_entries[i]->isNonLazy) ServiceOf(*_entries[i]);
  }
  // Set last, so services made in the loop stay uninitialized until it is through, and a Start
  // that threw can be repeated.
  _isStarted = true;
  InitializeNew();
}

void Container::InitializeNew() {
  while (!_uninitialized.empty()) {
    const Running running;
    auto* service = _uninitialized.front();
    // Removed before the call, as Initialize may request a new service and so enter this loop
    // again.
    _uninitialized.erase(_uninitialized.begin());
    try {
      service->Initialize();
    } catch (...) {
      Log::Exception(std::current_exception(), fmt::format("initializing {}", TypeName(typeid(*service))));
    }
  }
}

void* Container::Find(const Request& request) {
  if (const Place place = Choose(request); place.entry) return place.cast(ServiceOf(*place.entry));
  return _outer ? _outer->Find(request) : nullptr;
}

Container::Place Container::Choose(const Request& request) {
  if (_places.empty()) Index();
  Place chosen;
  const auto [from, to] = _places.equal_range(request.type);
  for (const auto& place : std::ranges::subrange(from, to) | std::views::values) {
    // An entry for this user wins over a general one, whichever was bound first.
    if (IsFor(*place.entry, request) && (!chosen.entry || place.entry->onlyFor)) chosen = place;
  }
  return chosen;
}

void Container::Index() {
  for (auto& entry : _entries) {
    for (auto& contract : entry->contracts) {
      const auto [from, to] = _places.equal_range(*contract.type);
      for (const auto& other : std::ranges::subrange(from, to) | std::views::values) {
        if (other.entry->name != entry->name || other.entry->onlyFor != entry->onlyFor) continue;
        const auto message = fmt::format("{} is bound twice, by {} and {}", TypeName(*contract.type),
                                         Describe(*other.entry), Describe(*entry));
        // With a partial index left behind, the next lookup would skip this check.
        _places.clear();
        throw InvalidOperationError(message);
      }
      _places.emplace(*contract.type, Place{entry.get(), contract.cast});
    }
  }
}

void* Container::ServiceOf(detail::Entry& entry) {
  if (entry.service) {
    if (entry.id && !Object::IsAlive(entry.id)) {
      throw MissingReferenceError(fmt::format("{} was requested after it was destroyed", Describe(entry)));
    }
    return entry.service;
  }
  if (!entry.source && !entry.make) {
    throw InvalidOperationError(
        fmt::format("{} has neither a From nor a constructor that the container can call", Describe(entry)));
  }

  const bool isCycle = std::ranges::find(_making, &entry) != _making.end();
  // Pushed even in a cycle, so the path ends with the repeated service: Egg needs Chicken needs
  // Egg.
  _making.push_back(&entry);
  struct Done {
    ~Done() { making.pop_back(); }
    std::vector<detail::Entry*>& making;
  } done{_making};
  if (isCycle) {
    std::string path;
    for (auto* each : _making) path += (path.empty() ? "" : " needs ") + Describe(*each);
    throw InvalidOperationError(fmt::format("services depend on each other: {}", path));
  }

  // If this throws, service stays null and the next request tries again.
  entry.service = entry.source ? entry.source->Make(*this) : entry.make(*this);
  if (entry.idOf) entry.id = entry.idOf(entry.service);
  if (_isStarted) InitializeNew();
  return entry.service;
}

GameObject& Container::CreateObject(const std::type_info& type) {
  const auto name = TypeName(type);
  // engine::Loading gives Loading. Without a colon, rfind returns npos, and npos + 1 wraps to 0,
  // which keeps the whole name.
  return GameObject::Create(name.substr(name.rfind(':') + 1));
}

}  // namespace engine
