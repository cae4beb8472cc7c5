/*
 * Keeps text lines in order of arrival and draws them as labels.
 */
#include "net/samples/log_list.h"

#include <limits>
#include <utility>

#include "engine/immediate/gui.h"

namespace net {

void LogList::Add(std::string line) {
  _lines.push_back(std::move(line));
  // The largest float means the end, whatever the height of the lines.
  _scrollPosition.y = std::numeric_limits<float>::max();
}

void LogList::Draw(float minWidth, float minHeight) {
  engine::Gui::ScrollView(_scrollPosition, {.minHeight = minHeight}, [&] {
    for (const std::string& line : _lines) engine::Gui::Label(line, {.minWidth = minWidth});
  });
}

}  // namespace net
