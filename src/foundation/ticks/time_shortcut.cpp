/*
 * Gives the time from a source that can be replaced, or from the engine's UTC clock while none is
 * set.
 */
#include "foundation/ticks/time_shortcut.h"

#include "engine/base/clock.h"

namespace foundation {
namespace {

std::function<engine::DateTime()> source;

}  // namespace

engine::DateTime TimeShortcut::Now() { return source ? source() : engine::Clock::UtcNow(); }

void TimeShortcut::SetSource(std::function<engine::DateTime()> from) { source = std::move(from); }

}  // namespace foundation
