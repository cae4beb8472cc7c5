/*
 * Gives the sample screens a common frame, a few layouts, their server addresses and one way to
 * report failures. DrawGui wraps a sample's DrawContent in DrawArea, which takes the header from
 * the selected sample. UseServer has to run before a sample is created, because samples copy
 * BaseUrl into their own members.
 */
#include "net/samples/gui_helper.h"

#include "engine/base/log.h"
#include "engine/input/input.h"
#include "net/http/http_request.h"
#include "net/http/owned_request.h"
#include "net/io/uri.h"
#include "net/samples/sample_selector.h"

namespace net {

using engine::Gui;

void GuiHelper::DrawArea(const engine::Rect& area, bool drawHeader, const Content& content) {
  Gui::Box(area);
  Gui::Area(area, [&] {
    if (drawHeader && SampleSelector::SelectedSample) {
      DrawCenteredText(SampleSelector::SelectedSample->DisplayName);
      Gui::Space(5);
    }
    if (content) content();
  });
}

void GuiHelper::DrawCenteredText(const std::string& text) { Gui::Label(text, CenteredLabel); }

// The flexible space takes up the rest of the row, which pushes the value to the right edge.
void GuiHelper::DrawRow(const std::string& label, const std::string& value) {
  Gui::Row([&] {
    Gui::Label(label);
    Gui::FlexibleSpace();
    Gui::Label(value, RightAlignedLabel);
  });
}

void GuiHelper::DrawIndented(const Content& content) {
  Gui::Row([&] {
    Gui::Space(20);
    content();
  });
}

void SampleAddresses::UseServer(const std::string& address) {
  // Parsed before anything is assigned, so an address rejected here leaves the previous ones in
  // place.
  const Uri server(address);
  const std::string base = server.Origin();
  GuiHelper::BaseUrl = base;
  LargeFile = base + "/large-file";
  // A WebSocket needs a scheme of its own: https becomes wss, and anything else becomes ws.
  WebSocket = server.WithScheme(server.Scheme() == "https" ? "wss" : "ws").Origin() + "/echo";
  Chat = base + "/chat/";
  RemotePlay = base + "/play/";
}

std::string ReportOutcome(const HttpRequest& request, const HttpResponsePtr& response) {
  const std::string outcome = DescribeFailure(request, response);
  // A finished request was answered, if with an error status, and an aborted one was stopped on
  // purpose; both are only warnings.
  const bool isMild = request.State() == RequestState::Finished || request.State() == RequestState::Aborted;
  if (isMild) {
    engine::Log::Warning("{}: {}", request.GetUri().Loggable(), outcome);
  } else {
    engine::Log::Error("{}: {}", request.GetUri().Loggable(), outcome);
  }
  return outcome;
}

void SampleScreen::DrawGui() {
  GuiHelper::DrawArea(GuiHelper::ClientArea, true, [this] { DrawContent(); });
}

// The destroyed instance may be the calling screen itself, so callers should touch no members
// afterwards.
void SampleScreen::StopOnEscape() {
  const bool isStopped = engine::Input::Get().IsKeyDown(engine::Key::Escape);
  if (isStopped && SampleSelector::SelectedSample) SampleSelector::SelectedSample->DestroyInstance();
}

}  // namespace net
