// A pane of text lines that scrolls to the newest.
#pragma once

#include <string>
#include <vector>

#include "engine/base/vec.h"

namespace net {

class LogList {
 public:
  void Add(std::string line);  // scrolls to it, even if the user had scrolled elsewhere
  void Clear() { _lines.clear(); }
  void Draw(float minWidth, float minHeight);

 private:
  std::vector<std::string> _lines;
  engine::Vec2 _scrollPosition;
};

}  // namespace net
