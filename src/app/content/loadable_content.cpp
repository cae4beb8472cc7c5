#include "app/content/loadable_content.h"

#include "engine/base/clock.h"
#include "engine/base/log.h"

namespace app {

engine::Task<> LoadableContent::LoadAsync() {
  if (!_load || (_load->IsDone() && !_isLoaded)) {
    Clear();
    _load = Load(_content);
  }
  return *_load;
}

void LoadableContent::Clear() {
  _isLoaded = false;
  _load.reset();
  _content.Clear();
  ForgetParts();
}

engine::Task<> LoadableContent::LoadInto(engine::Owner& content, std::vector<std::string> keys,
                                         ObjectRegistry& registry) {
  return LoadEach<WorldObjectDefinition>(content, std::move(keys), [&registry](auto& definition) {
    if (definition.Prefab) registry.Add(definition);  // otherwise its file is broken, too
  });
}

engine::Task<> LoadableContent::Load(engine::Owner& content) {
  const double start = engine::Clock::SteadySeconds();
  try {
    co_await LoadParts(content);
  } catch (...) {
    _load.reset();  // without a waiting caller, the error is logged now, not at the next load
    throw;
  }
  _isLoaded = true;
  engine::Log::Message("content \"{}\": loaded in {:.0f} ms", Name(), (engine::Clock::SteadySeconds() - start) * 1000);
}

}  // namespace app
