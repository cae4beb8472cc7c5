// Shared by the sample screens: the server's address, the drawing area and the layout.
#pragma once

#include <string>

#include "engine/immediate/gui.h"
#include "net/http/types.h"

namespace net {

class GuiHelper {
 public:
  using Content = engine::Gui::Content;

  static inline std::string BaseUrl;      // the samples' server; each sample adds its own path
  static inline engine::Rect ClientArea;  // of the running sample; set by the selector each frame

  static constexpr engine::GuiOptions CenteredLabel{.align = engine::GuiAlign::Centre};
  static constexpr engine::GuiOptions RightAlignedLabel{.align = engine::GuiAlign::Right};

  // The header is the name of the selected sample.
  static void DrawArea(const engine::Rect& area, bool drawHeader, const Content& content);
  static void DrawCenteredText(const std::string& text);
  static void DrawRow(const std::string& label, const std::string& value);
  static void DrawIndented(const Content& content);
};

// Servers outside GuiHelper::BaseUrl.
struct SampleAddresses {
  static inline std::string LargeFile, WebSocket, Chat, RemotePlay;

  static void UseServer(const std::string& address);  // sets these and BaseUrl; throws FormatError
};

// Describes why a request failed, and logs it.
std::string ReportOutcome(const HttpRequest& request, const HttpResponsePtr& response);

// A sample draws into GuiHelper::ClientArea. Its start button creates it, and "Back" destroys it along with its
// connections, which are members.
class SampleScreen : public engine::GuiScreen {
 public:
  void DrawGui() final;

 protected:
  virtual void DrawContent() = 0;
  static void StopOnEscape();  // call in Update
};

}  // namespace net
