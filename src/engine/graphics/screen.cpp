/*
 * Opens the one screen through SDL, as a window, an offscreen surface or a picture in memory, and
 * frames the painter's work. Begin resets the painter and clears the picture; Present draws what
 * the painter has collected, saves a requested picture and shows the frame. The static functions
 * share `current` and `size`, and FollowSize takes `size` over from the painter. SDL counts rows
 * from the top, so FromWindow and Read turn them over.
 */
#include "engine/graphics/screen.h"

#include <SDL.h>
#include <fmt/format.h>

#include <algorithm>
#include <string_view>

#include "engine/base/errors.h"
#include "engine/graphics/painter_backend.h"

namespace engine {
namespace {

Screen* current = nullptr;
Vec2Int size{1280, 720};

[[noreturn]] void Fail(const char* what) { throw NotSupportedError(fmt::format("{}: {}", what, SDL_GetError())); }

// Without a display the video library picks a driver that shows nothing. Accept that driver only if it was requested.
void RequireDisplay() {
  if (SDL_getenv("SDL_VIDEODRIVER")) return;
  const std::string_view driver = SDL_GetCurrentVideoDriver();
  if (driver != "offscreen" && driver != "dummy") return;
  throw NotSupportedError("there is no display to open a window on");
}

}  // namespace

Screen::Screen(Kind kind, Vec2Int wanted, const std::string& title) {
  if (current) throw InvalidOperationError("a screen is already open");
  SDL_Renderer* renderer = nullptr;
  if (kind == Kind::Memory) {
    _memory = SDL_CreateRGBSurfaceWithFormat(0, wanted.x, wanted.y, 32, SDL_PIXELFORMAT_RGBA32);
    renderer = _memory ? SDL_CreateSoftwareRenderer(_memory) : nullptr;
    if (!renderer) Fail("cannot create a picture in memory");
  } else {
    // The override priority beats a driver set in the environment.
    if (kind == Kind::Offscreen) SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
    const int state = SDL_InitSubSystem(SDL_INIT_VIDEO);
    SDL_ResetHint(SDL_HINT_VIDEODRIVER);  // the next screen may be a window
    if (state != 0) Fail("cannot use the display");
    // The destructor does not run when the constructor throws, so the window and the video
    // subsystem must be released here.
    try {
      if (kind == Kind::Window) RequireDisplay();
      const Uint32 flags = kind == Kind::Window ? SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI : 0;
      _window =
          SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, wanted.x, wanted.y, flags);
      if (!_window) Fail("cannot open a window");
      renderer = SDL_CreateRenderer(_window, -1, kind == Kind::Window ? SDL_RENDERER_PRESENTVSYNC : 0);
      if (!renderer) Fail("cannot create a renderer");
    } catch (...) {
      if (_window) SDL_DestroyWindow(_window);
      SDL_QuitSubSystem(SDL_INIT_VIDEO);
      throw;
    }
  }
  // Painter's constructor and destructor are private and open to Screen as a friend, so
  // make_unique and a plain unique_ptr could not be used.
  _painter = new Painter(std::make_unique<Painter::Backend>(renderer));
  current = this;
  // A window on a high-density display can have more pixels than `wanted` says, so the size is
  // asked for, not assumed.
  FollowSize();
}

Screen::~Screen() {
  // The pointer lies in the backend, which goes with the painter, so it is fetched first. The
  // renderer must then go before the window or surface it draws on.
  SDL_Renderer* renderer = _painter->_backend->renderer;
  delete _painter;
  SDL_DestroyRenderer(renderer);  // with all its textures
  if (_window) SDL_DestroyWindow(_window);
  if (_memory) SDL_FreeSurface(_memory);
  // A screen in memory never started the video subsystem.
  if (!_memory) SDL_QuitSubSystem(SDL_INIT_VIDEO);
  current = nullptr;
}

Screen* Screen::Current() { return current; }
Vec2Int Screen::Size() { return size; }

void Screen::SetSize(Vec2Int wanted) {
  if (wanted.x < 1 || wanted.y < 1) throw OutOfRangeError(fmt::format("a screen of {} x {}", wanted.x, wanted.y));
  if (current && current->_memory) throw NotSupportedError("a screen in memory cannot change its size");
  if (current) {
    SDL_SetWindowSize(current->_window, wanted.x, wanted.y);
    current->FollowSize();
  } else {
    size = wanted;
  }
}

Vec2 Screen::FromWindow(Vec2 place) {
  Vec2 scale{1, 1};
  if (current && current->_window) {
    int width = 0, height = 0;
    SDL_GetWindowSize(current->_window, &width, &height);
    // Window units can be larger than pixels. With a window of 640 x 360 units and 1280 x 720
    // pixels, (100, 50) becomes (200, 620).
    scale = {static_cast<float>(size.x) / static_cast<float>(width),
             static_cast<float>(size.y) / static_cast<float>(height)};
  }
  return {place.x * scale.x, static_cast<float>(size.y) - place.y * scale.y};
}

bool Screen::IsSeen() const {
  return !_window || !(SDL_GetWindowFlags(_window) & (SDL_WINDOW_MINIMIZED | SDL_WINDOW_HIDDEN));
}

int Screen::RefreshRate() const {
  SDL_RendererInfo renderer{};
  SDL_DisplayMode display{};
  const bool waits = _window && SDL_GetRendererInfo(_painter->_backend->renderer, &renderer) == 0 &&
                     (renderer.flags & SDL_RENDERER_PRESENTVSYNC) != 0;
  // The display is asked only if the renderer waits for it; a failure in either query also gives
  // 0.
  if (!waits || SDL_GetCurrentDisplayMode(SDL_GetWindowDisplayIndex(_window), &display) != 0) return 0;
  return display.refresh_rate;
}

void Screen::ToggleFullScreen() {
  if (!_window) return;
  const bool isFull = (SDL_GetWindowFlags(_window) & SDL_WINDOW_FULLSCREEN_DESKTOP) != 0;
  SDL_SetWindowFullscreen(_window, isFull ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
}

void Screen::FollowSize() {
  _painter->_backend->FollowSize();
  const Vec2 now = _painter->Size();
  size = {ToInteger(now.x), ToInteger(now.y)};
}

void Screen::Begin(const Color& background) {
  auto& backend = *_painter->_backend;
  backend.uploads.BeginFrame();
  // Map, blend and clips survive from the last frame, even from drawing that an exception cut
  // short, so each is reset here.
  _painter->SetMap({});
  _painter->SetBlend(Blend::Normal);
  _painter->DropClips();
  const Pixel color = Pixel::From(background);
  SDL_SetRenderDrawColor(backend.renderer, color.r, color.g, color.b, 255);
  SDL_RenderClear(backend.renderer);
}

void Screen::CheckPictures() const {
  // The error is not cleared: after one failed picture, each later call throws again.
  if (_pictureError) std::rethrow_exception(_pictureError);
}

void Screen::Present() {
  // Triangles still waiting in the batch would otherwise be missing from both the saved picture
  // and the screen.
  _painter->_backend->Flush();
  if (!_nextFrameFile.empty()) {
    // The request is emptied before saving, so that a failure is not repeated in each frame.
    const auto file = std::exchange(_nextFrameFile, {});
    try {
      // This must come before SDL_RenderPresent, after which the contents of the back buffer are
      // undefined. An error is kept for CheckPictures, so that the frame is still shown.
      Read()->SavePng(file);
    } catch (...) {
      _pictureError = std::current_exception();
    }
  }
  SDL_RenderPresent(_painter->_backend->renderer);
}

std::unique_ptr<Texture> Screen::Picture() const {
  if (!_memory) throw NotSupportedError("only a screen in memory keeps its picture");
  return Read();
}

std::unique_ptr<Texture> Screen::Read() const {
  auto picture = std::make_unique<Texture>(size.x, size.y);
  const auto width = static_cast<std::size_t>(size.x);
  std::vector<Pixel> pixels(width * static_cast<std::size_t>(size.y));
  if (SDL_RenderReadPixels(_painter->_backend->renderer, nullptr, SDL_PIXELFORMAT_RGBA32, pixels.data(),
                           size.x * static_cast<int>(sizeof(Pixel))) != 0) {
    throw IoError(fmt::format("the screen cannot be read: {}", SDL_GetError()));
  }
  for (auto& pixel : pixels) pixel.a = 255;
  // Swaps rows from the outside inwards: of four rows, 0 with 3, then 1 with 2. A middle row stays
  // in place.
  for (std::size_t low = 0, high = pixels.size() - width; low < high; low += width, high -= width) {
    std::swap_ranges(pixels.begin() + static_cast<std::ptrdiff_t>(low),
                     pixels.begin() + static_cast<std::ptrdiff_t>(low + width),
                     pixels.begin() + static_cast<std::ptrdiff_t>(high));
  }
  picture->SetPixels(pixels);
  return picture;
}

}  // namespace engine
