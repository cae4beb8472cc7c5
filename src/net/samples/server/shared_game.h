// A small cave with a lamp keeper, controlled by all viewers together. Each viewer receives a stream of pictures.
#pragma once

#include <array>

#include "net/samples/server/event_service.h"

namespace net {

class SharedGame final : public EventService {
 public:
  SharedGame() { Begin(); }

 private:
  static constexpr int Width = 16, Height = 9;  // in cells

  void OnEvent(Client& client, const std::string& event, const ValueList& arguments) override;
  void OnGone(Client& client) override;

  void Begin();
  void Press(const std::string& control);
  std::string Picture() const;  // a PNG file
  std::uint32_t ColorAt(int x, int y) const;

  char& Cell(int x, int y) { return _cells[static_cast<std::size_t>(y * Width + x)]; }
  char Cell(int x, int y) const { return _cells[static_cast<std::size_t>(y * Width + x)]; }

  std::array<char, Width * Height> _cells;  // rock '#', room ' ', lamp '*'
  int _x = 0, _y = 0;
  int _shirt = 0;
};

}  // namespace net
