// Runs all screens once per frame: passes them the user's input, and draws them. Only this folder includes it.
#pragma once

#include <imgui.h>

#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "engine/graphics/painter.h"
#include "engine/immediate/gui.h"
#include "engine/immediate/gui_layout.h"
#include "engine/immediate/gui_record.h"
#include "engine/objects/system.h"

namespace engine {

// Holds the state that screens, controls and GuiRecord share. GuiRecord queues presses, texts and
// values between passes, the controls can take them while Layout runs, and Layout empties the
// queues at the end. The list filled by Note stays until the next Layout, for GuiRecord to read.
class GuiSystem final : public System {
 public:
  ~GuiSystem() override;
  static GuiSystem& Get() { return GetSystem<GuiSystem>(); }
  static GuiSystem& InPass();  // throws outside of one

  void Layout() override;
  void Draw() override;

  // --- For the controls.
  int CountOf(GuiControl::Kind kind, const std::string& text) { return _counts[{kind, text}]++; }
  void Note(GuiControl control) { _controls.push_back(std::move(control)); }
  ImTextureID Use(const Texture& picture);
  void MarkChanged() { _hasChanged = true; }
  // Null means that nothing was typed; a pointer to an empty text means that the field is to be
  // emptied.
  const std::string* TypedInto(int field) const {
    const auto typed = _texts.find(field);
    return typed == _texts.end() ? nullptr : &typed->second;
  }

  GuiLayout layout;

 private:
  friend Gui;
  friend GuiRecord;
  friend GuiScreen;

  void Prepare();
  void FollowInput(ImGuiIO& io);
  void DrawCommand(Painter& painter, const ImDrawList& list, const ImDrawCmd& command);

  std::vector<Ref<GuiScreen>> _screens;
  bool _isInPass = false;
  bool _hasPicture = false;
  bool _hasChanged = false;
  std::unique_ptr<Texture> _letters;
  std::vector<Ref<const Texture>> _pictures;  // in use in this pass
  std::vector<Vertex> _vertices;
  std::vector<int> _triangles;
  Vec2 _mouse;

  // How often a kind and text have occurred in this pass: CountOf gives the first "Go" button 0
  // and the second 1.
  std::map<std::pair<GuiControl::Kind, std::string>, int> _counts;
  std::vector<GuiControl> _controls;
  std::set<std::pair<std::string, int>> _presses;
  std::map<int, std::string> _texts;
  std::map<int, float> _values;
};

}  // namespace engine
