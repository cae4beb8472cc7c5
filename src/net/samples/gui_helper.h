// What the sample screens share: where their servers are, where they draw, and how a screen looks.
#pragma once

#include <string>

#include "engine/immediate/gui.h"
#include "net/http/types.h"

namespace net {

class GuiHelper {
 public:
  using Content = engine::Gui::Content;

  static inline std::string BaseUrl;      // the samples' server; a sample adds its own path
  static inline engine::Rect ClientArea;  // of the running sample; the selector sets it in every frame

  static constexpr engine::GuiOptions CenteredLabel{.align = engine::GuiAlign::Centre};
  static constexpr engine::GuiOptions RightAlignedLabel{.align = engine::GuiAlign::Right};

  // The header is the name of the selected sample.
  static void DrawArea(const engine::Rect& area, bool drawHeader, const Content& content);
  static void DrawCenteredText(const std::string& text);
  static void DrawRow(const std::string& label, const std::string& value);
  static void DrawIndented(const Content& content);
};

// Servers that do not stand below GuiHelper::BaseUrl.
struct SampleAddresses {
  static inline std::string LargeFile, WebSocket, Chat, RemotePlay;

  static void UseServer(const std::string& address);  // for these and for BaseUrl; throws FormatError
};

// What became of a request that did not succeed; it also goes to the log.
std::string ReportOutcome(const HttpRequest& request, const HttpResponsePtr& response);

// A sample draws into GuiHelper::ClientArea. It lives from the press on its start button to the one on "Back": what it
// opens is a member, and so ends with it.
class SampleScreen : public engine::GuiScreen {
 public:
  void DrawGui() final;

 protected:
  virtual void DrawContent() = 0;
  static void StopOnEscape();  // for Update
};

}  // namespace net
