/*
 * Lets the user pick an age and a size limit and starts the cache cleanup with them. The widgets
 * are drawn from the members and write the new choice back in the same pass, so the button further
 * down uses the current values.
 */
#include "net/samples/cache_maintenance_sample.h"

#include <fmt/format.h>

#include <array>

#include "net/http/response_cache.h"

namespace net {

using engine::Gui;
using engine::TimeSpan;

void CacheMaintenanceSample::DrawContent() {
  static const std::array<std::string, 4> Units = {"days", "hours", "minutes", "seconds"};
  // Must match Units entry by entry, as _ageUnit indexes both: the initial unit 3 with the value
  // 10 means ten seconds.
  static constexpr TimeSpan (*const Spans[])(double) = {TimeSpan::FromDays, TimeSpan::FromHours, TimeSpan::FromMinutes,
                                                        TimeSpan::FromSeconds};
  Gui::Row([&] {
    Gui::Label("Delete pages unused for");
    Gui::Label(fmt::format("{}", _ageValue), {.minWidth = 50, .align = engine::GuiAlign::Right});
    _ageValue = static_cast<int>(Gui::Slider(static_cast<float>(_ageValue), 1, 60, {.minWidth = 100}));
    Gui::Space(10);
    _ageUnit = Gui::Choice(_ageUnit, Units);
    Gui::FlexibleSpace();
  });
  Gui::Space(10);
  Gui::Row([&] {
    Gui::Label("Largest size", {.minWidth = 150, .maxWidth = 150});
    Gui::Label(fmt::format("{:.1f} KB", _maxCacheSize / 1024.0), {.minWidth = 110, .align = engine::GuiAlign::Right});
    // The slider works in floats, which hold every integer up to 2^24 exactly, so sizes up to
    // 10485760 lose nothing.
    _maxCacheSize = static_cast<int>(Gui::Slider(static_cast<float>(_maxCacheSize), 1024, 10485760));
  });
  Gui::Space(10);
  if (Gui::Button("Tidy up", {.isMain = true})) {
    const TimeSpan age = Spans[_ageUnit](_ageValue);
    ResponseCache::BeginMaintenance({age, static_cast<std::uint64_t>(_maxCacheSize)});
  }
}

}  // namespace net
