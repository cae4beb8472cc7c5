/*
 * Feeds the user's input to Dear ImGui, lets the enabled screens declare their controls and paints
 * the resulting triangles. Layout does the first two: it sets up the context and the letters when
 * they are first needed, calls FollowInput, and runs the screens between NewFrame and Render. Draw
 * then turns the draw data of that pass into meshes for the current screen, so it has to come
 * after Layout. Pictures travel between the two as numbers, which Use hands out and DrawCommand
 * looks up.
 */
#include "engine/immediate/gui_system.h"

#include <SDL.h>

#include <algorithm>
#include <filesystem>

#include "engine/base/clock.h"
#include "engine/base/errors.h"
#include "engine/base/log.h"
#include "engine/graphics/screen.h"
#include "engine/input/input.h"

namespace engine {
namespace {

REGISTER_SYSTEM(GuiSystem, Tools);

constexpr float TextSize = 20;

void SetKeys(ImGuiIO& io, const Input& input) {
  static constexpr std::pair<ImGuiKey_, int> Keys[] = {{ImGuiKey_Tab, SDLK_TAB},
                                                       {ImGuiKey_LeftArrow, SDLK_LEFT},
                                                       {ImGuiKey_RightArrow, SDLK_RIGHT},
                                                       {ImGuiKey_UpArrow, SDLK_UP},
                                                       {ImGuiKey_DownArrow, SDLK_DOWN},
                                                       {ImGuiKey_Home, SDLK_HOME},
                                                       {ImGuiKey_End, SDLK_END},
                                                       {ImGuiKey_Delete, SDLK_DELETE},
                                                       {ImGuiKey_Backspace, SDLK_BACKSPACE},
                                                       {ImGuiKey_Enter, SDLK_RETURN},
                                                       {ImGuiKey_KeyPadEnter, SDLK_KP_ENTER},
                                                       {ImGuiKey_Escape, SDLK_ESCAPE},
                                                       {ImGuiKey_A, SDLK_a},
                                                       {ImGuiKey_C, SDLK_c},
                                                       {ImGuiKey_V, SDLK_v},
                                                       {ImGuiKey_X, SDLK_x},
                                                       {ImGuiKey_Y, SDLK_y},
                                                       {ImGuiKey_Z, SDLK_z}};
  const auto isHeld = [&](int key) { return input.IsKeyHeld(static_cast<Key>(key)); };
  for (const auto& [key, ours] : Keys) {
    // ImGui looks keys up through KeyMap; mapping each to itself lets its own constants index
    // KeysDown.
    io.KeyMap[key] = key;
    io.KeysDown[key] = isHeld(ours);
  }
  io.KeyCtrl = isHeld(SDLK_LCTRL) || isHeld(SDLK_RCTRL);
  io.KeyShift = isHeld(SDLK_LSHIFT) || isHeld(SDLK_RSHIFT);
}

const char* ReadClipboard(void*) {
  // ImGui reads the returned pointer after this function has ended, so the text must outlive the
  // call.
  static std::string text;
  char* const copied = SDL_GetClipboardText();
  text = copied ? copied : "";
  SDL_free(copied);
  return text.c_str();
}

std::unique_ptr<Texture> MakeLetters(ImFontAtlas& fonts) {
  // Latin, Greek and Cyrillic, and typographic signs.
  static constexpr ImWchar Characters[] = {0x20,   0x24f,  0x370,  0x52f,  0x2010, 0x2044,
                                           0x20ac, 0x20ac, 0x2190, 0x2193, 0};
  const auto file = std::filesystem::path(ENGINE_FONT_FOLDER) / "OpenSans-Semibold.ttf";
  if (!std::filesystem::exists(file)) throw IoError("the typeface is missing: " + file.string());
  fonts.AddFontFromFileTTF(file.c_str(), TextSize, nullptr, Characters);
  unsigned char* bytes = nullptr;
  int width = 0, height = 0;
  fonts.GetTexDataAsRGBA32(&bytes, &width, &height);
  const auto* rows = reinterpret_cast<const Pixel*>(bytes);
  std::vector<Pixel> pixels;
  // The atlas begins with its top row, a Texture with its bottom row: of 64 rows, row 63 is copied
  // first and row 0 last.
  for (int y = height; y-- > 0;) pixels.insert(pixels.end(), rows + y * width, rows + (y + 1) * width);
  auto letters = std::make_unique<Texture>(width, height);
  letters->SetPixels(pixels);
  return letters;
}

}  // namespace

void GuiScreen::OnEnable() { GuiSystem::Get()._screens.emplace_back(*this); }
void GuiScreen::OnDisable() { std::erase(GuiSystem::Get()._screens, Ref<GuiScreen>(*this)); }

GuiSystem::~GuiSystem() {
  if (ImGui::GetCurrentContext()) ImGui::DestroyContext();
}

GuiSystem& GuiSystem::InPass() {
  GuiSystem& system = Get();
  if (!system._isInPass) throw InvalidOperationError("controls can only be used inside DrawGui");
  return system;
}

ImTextureID GuiSystem::Use(const Texture& picture) {
  // The number is the index plus 1, since 0 stands for the letters: the first picture gets 1 and
  // is found at _pictures[0].
  _pictures.emplace_back(picture);
  return reinterpret_cast<ImTextureID>(_pictures.size());
}

void GuiSystem::Prepare() {
  // If MakeLetters throws, _letters stays empty and Prepare runs again in the next frame, with the
  // context already there.
  if (!ImGui::GetCurrentContext()) ImGui::CreateContext();
  ImGuiIO& io = ImGui::GetIO();
  io.IniFilename = nullptr;
  // Lets ImGui give each command a vertex offset, which DrawCommand has to add; 16-bit indices
  // alone reach only 65536 vertices.
  io.BackendFlags |= ImGuiBackendFlags_RendererHasVtxOffset;
  io.SetClipboardTextFn = [](void*, const char* text) { SDL_SetClipboardText(text); };
  io.GetClipboardTextFn = ReadClipboard;
  _letters = MakeLetters(*io.Fonts);
}

void GuiSystem::Layout() {
  _hasPicture = !_screens.empty();
  // Cleared before the return below, so that the record is empty once the last screen is gone.
  _controls.clear();
  if (_screens.empty()) return;
  if (!_letters) Prepare();
  ImGuiIO& io = ImGui::GetIO();
  io.DisplaySize = {static_cast<float>(Screen::Size().x), static_cast<float>(Screen::Size().y)};
  // ImGui demands a time step above 0, even while the clock stands still.
  io.DeltaTime = Max(Clock::RealDelta(), 0.0001f);
  FollowInput(io);
  ImGui::NewFrame();
  layout.BeginPass();
  _counts.clear();
  _pictures.clear();
  _isInPass = true;
  // Screens that are enabled during the pass have not started yet.
  for (const auto& screen : std::vector(_screens)) {
    if (!screen || screen->IsDoomed()) continue;
    _hasChanged = false;
    try {
      screen->DrawGui();
    } catch (...) {
      Log::Exception(std::current_exception(), "DrawGui of \"" + screen->Name() + "\"");
    }
  }
  _isInPass = false;
  // Orders that no control took are dropped too, so they cannot fire when a matching control
  // appears later.
  _presses.clear();
  _texts.clear();
  _values.clear();
  ImGui::Render();
}

void GuiSystem::FollowInput(ImGuiIO& io) {
  Input& input = Input::Get();
  if (io.WantTextInput) input.ListenToText();
  const auto place = [&](Vec2 position) { return ImVec2(position.x, io.DisplaySize.y - position.y); };
  if (!input.Touches().empty()) {
    const Touch& touch = input.Touches().front();
    io.MousePos = place(touch.position);
    // At the end of a touch the position stays and the button goes up, so ImGui sees the release
    // where the finger was.
    io.MouseDown[0] = touch.phase != TouchPhase::Ended && touch.phase != TouchPhase::Cancelled;
  } else {
    // A mouse that rests does not take the pointer back from where the last touch left it.
    if (input.IsMouseHeld(0) || !Same(_mouse, input.MousePosition())) io.MousePos = place(input.MousePosition());
    io.MouseDown[0] = input.IsMouseHeld(0);
  }
  _mouse = input.MousePosition();
  io.MouseWheel = input.Scroll().y;
  SetKeys(io, input);
  io.AddInputCharactersUTF8(input.TypedText().c_str());
}

void GuiSystem::Draw() {
  Screen* screen = Screen::Current();
  if (!screen || !screen->IsSeen() || !_hasPicture) return;
  Painter& painter = screen->GetPainter();
  // ImGui counts y downwards, the painter upwards: y = 30 becomes 170 at a height of 200.
  painter.SetMap({{1, 0}, {0, -1}, {0, painter.Size().y}});
  const ImDrawData& data = *ImGui::GetDrawData();
  for (int i = 0; i < data.CmdListsCount; ++i) {
    for (const ImDrawCmd& command : data.CmdLists[i]->CmdBuffer) DrawCommand(painter, *data.CmdLists[i], command);
  }
  painter.SetMap({});
}

void GuiSystem::DrawCommand(Painter& painter, const ImDrawList& list, const ImDrawCmd& command) {
  const auto number = reinterpret_cast<std::size_t>(command.TextureId);
  const Texture* picture = number == 0 ? _letters.get() : _pictures[number - 1].Get();
  if (!picture || command.ElemCount == 0) return;  // a screen may drop a picture that it has just shown
  const ImDrawIdx* const indices = list.IdxBuffer.Data + command.IdxOffset;
  // Only the range of vertices that the command uses is copied: indices 40, 42, 41 become 0, 2, 1,
  // and vertices 40 to 42 are taken, shifted by VtxOffset. The check of ElemCount has to come
  // first, since the result for an empty range must not be dereferenced.
  const auto [first, last] = std::minmax_element(indices, indices + command.ElemCount);
  _triangles.clear();
  for (unsigned i = 0; i < command.ElemCount; ++i) _triangles.push_back(indices[i] - *first);
  _vertices.clear();
  for (int i = *first; i <= *last; ++i) {
    const ImDrawVert& v = list.VtxBuffer[static_cast<int>(command.VtxOffset) + i];
    const auto channel = [&](int shift) { return static_cast<std::uint8_t>(v.col >> shift); };
    _vertices.push_back(
        {{v.pos.x, v.pos.y},
         {v.uv.x, 1 - v.uv.y},
         {channel(IM_COL32_R_SHIFT), channel(IM_COL32_G_SHIFT), channel(IM_COL32_B_SHIFT), channel(IM_COL32_A_SHIFT)}});
  }
  const ImVec4& clip = command.ClipRect;
  painter.PushClip(Rect::FromCorners({clip.x, clip.y}, {clip.z, clip.w}));
  painter.DrawMesh(_vertices, _triangles, picture);
  painter.PopClip();
}

}  // namespace engine
