// Where the game is drawn: a window, an offscreen surface, or plain memory for tests. There is at most one; without it
// everything but drawing works.
//
//   Stage stage;
//   Screen screen(Screen::Kind::Memory, {64, 64});
//   ...
//   stage.Step();
//   EXPECT_EQ(screen.Picture()->Get(0, 0), night);
#pragma once

#include <exception>
#include <filesystem>
#include <memory>
#include <string>

#include "engine/base/vec.h"
#include "engine/graphics/painter.h"

struct SDL_Surface;
struct SDL_Window;

namespace engine {

class Screen {
 public:
  enum class Kind { Window, Offscreen, Memory };

  // Throws NotSupportedError for a window without a display, so that no game runs unseen.
  explicit Screen(Kind kind, Vec2Int size = {1280, 720}, const std::string& title = {});
  ~Screen();
  Screen(const Screen&) = delete;

  static Screen* Current();  // null when none is open

  // In pixels. Without an open screen, this is the size set last.
  static Vec2Int Size();
  static void SetSize(Vec2Int size);
  static float Aspect() { return static_cast<float>(Size().x) / static_cast<float>(Size().y); }
  // Converts window coordinates, from the upper left, to pixels from the lower left.
  static Vec2 FromWindow(Vec2 place);

  bool IsSeen() const;      // false while the window is minimised or hidden: nothing is drawn then
  int RefreshRate() const;  // of the display, if drawing waits for it; otherwise 0
  void ToggleFullScreen();  // only for windows
  Painter& GetPainter() { return *_painter; }

  void SaveNextFrame(std::filesystem::path file) { _nextFrameFile = std::move(file); }  // as PNG
  bool IsFrameAwaited() const { return !_nextFrameFile.empty(); }
  void CheckPictures() const;                // throws IoError if one could not be saved
  std::unique_ptr<Texture> Picture() const;  // the last frame; only for a screen in memory

  // --- For the drawing systems.
  void FollowSize();  // of the window, which the player may have changed
  void Begin(const Color& background);
  void Present();

 private:
  std::unique_ptr<Texture> Read() const;

  SDL_Window* _window = nullptr;
  SDL_Surface* _memory = nullptr;
  Painter* _painter = nullptr;
  std::filesystem::path _nextFrameFile;
  std::exception_ptr _pictureError;
};

}  // namespace engine
