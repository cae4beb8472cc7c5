// Lines of text in a pane that follows its end.
#pragma once

#include <string>
#include <vector>

#include "engine/base/vec.h"

namespace net {

class LogList {
 public:
  void Add(std::string line);  // and shows it, wherever the user had scrolled to
  void Clear() { _lines.clear(); }
  void Draw(float minWidth, float minHeight);

 private:
  std::vector<std::string> _lines;
  engine::Vec2 _scrollPosition;
};

}  // namespace net
