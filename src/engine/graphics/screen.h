// Where the picture appears: a window, the same without a display, or plain memory for tests. There is one at a time;
// without one everything but drawing works.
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

  // Throws NotSupportedError for a window where there is no display, so that no game runs unseen.
  explicit Screen(Kind kind, Vec2Int size = {1280, 720}, const std::string& title = {});
  ~Screen();
  Screen(const Screen&) = delete;

  static Screen* Current();  // null when none is open

  // In pixels. Logic that asks for the size needs no open screen: it gets what was set last.
  static Vec2Int Size();
  static void SetSize(Vec2Int size);
  static float Aspect() { return static_cast<float>(Size().x) / static_cast<float>(Size().y); }
  // From the window system's places, counted from the upper left, to pixels from the lower left.
  static Vec2 FromWindow(Vec2 place);

  bool IsSeen() const;      // not while the window is minimised or hidden: then nothing is drawn
  int RefreshRate() const;  // of the display, when drawing waits for it; else 0
  void ToggleFullScreen();  // of a window: all of the display, and back
  Painter& GetPainter() { return *_painter; }

  void SaveNextFrame(std::filesystem::path file) { _nextFrameFile = std::move(file); }  // as PNG
  bool IsFrameAwaited() const { return !_nextFrameFile.empty(); }
  void CheckPictures() const;                // throws IoError when one could not be saved
  std::unique_ptr<Texture> Picture() const;  // the last frame; only of a screen in memory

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
