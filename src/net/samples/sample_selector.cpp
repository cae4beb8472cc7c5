/*
 * Draws the statistics in three panes at the top, and below them either the list with the details
 * of the selected sample or, while one runs, a footer with a Back button. SelectedSample links
 * everything: clicks in the list set it, and Enter, Escape and the buttons start or stop it.
 * SampleInfo creates an object for the sample and destroys it again. Start must fill _samples
 * before a sample is selected, since SelectedSample points into it.
 */
#include "net/samples/sample_selector.h"

#include <fmt/format.h>

#include "engine/graphics/screen.h"
#include "engine/input/input.h"
#include "engine/objects/stage.h"
#include "net/http/cookie_jar.h"
#include "net/http/http_library_manager.h"
#include "net/http/response_cache.h"
#include "net/samples/gui_helper.h"
#include "net/samples/sample_list.h"

namespace net {
namespace {

using engine::Gui;
using engine::Input;
using engine::Key;

constexpr float StatisticsHeight = 160, ListTop = 165, FooterHeight = 50;

// 1536 bytes become "1.5 KB".
std::string SizeText(std::uint64_t bytes) { return fmt::format("{:.1f} KB", static_cast<double>(bytes) / 1024); }

float Width() { return static_cast<float>(engine::Screen::Size().x); }
float Height() { return static_cast<float>(engine::Screen::Size().y); }
// Whole pixels: a width of 1280 gives 426, so three panes cover 1278.
float Third() { return static_cast<float>(engine::Screen::Size().x / 3); }

// A pane about cookies or the cache, which some devices cannot keep.
template <class F>
void DrawStore(const std::string& title, bool isThere, const std::string& countLabel, int count, std::uint64_t size,
               const std::string& clearCaption, F clear) {
  GuiHelper::DrawCenteredText(title);
  if (!isThere) {
    Gui::Label("Not available on this device",
               {.align = engine::GuiAlign::Centre, .color = {1, 0.92156863f, 0.015686275f}});
    return;
  }
  Gui::Space(5);
  GuiHelper::DrawRow(countLabel, fmt::format("{}", count));
  GuiHelper::DrawRow("Size", SizeText(size));
  Gui::Column([&] {
    Gui::FlexibleSpace();
    if (Gui::Button(clearCaption)) clear();
  });
}

}  // namespace

// Does nothing while the sample runs, because Enter also arrives here then.
void SampleInfo::CreateInstance() {
  if (IsRunning()) return;
  auto& object = engine::GameObject::Create(DisplayName);
  Instance = object;
  Type(object);
}

void SampleInfo::DestroyInstance() {
  if (!IsRunning()) return;
  Instance->Destroy();
  // Makes IsRunning false at once, so the list returns in the next drawing.
  Instance = nullptr;
}

void SampleSelector::Start() {
  HttpLibraryManager::GetLogger()->SetLevel(LogLevel::All);
  _samples = ListSamples();
  // Element 0 is a heading without a Type. The pointer goes into the vector, so _samples must not
  // change from here on.
  SelectedSample = &_samples.at(1);
}

void SampleSelector::Update() {
  // Set in each update, so it follows the window: 1280 x 720 gives a top of 165 and a height of
  // 720 - 165 - 50 + 5 = 510.
  GuiHelper::ClientArea = {0, ListTop, Width(), Height() - ListTop - FooterHeight + 5};
  const Input& input = Input::Get();
  if (input.IsKeyDown(Key::Escape)) {
    // Without a selection the condition is false too, and Escape quits.
    SelectedSample && SelectedSample->IsRunning() ? SelectedSample->DestroyInstance() : engine::Stage::RequestQuit();
  }
  constexpr Key KeypadEnter{0x40000058};
  const bool isEnterDown = input.IsKeyDown(Key::Enter) || input.IsKeyDown(KeypadEnter);
  if (isEnterDown && SelectedSample) SelectedSample->CreateInstance();
}

void SampleSelector::DrawGui() {
  DrawStatistics();
  if (SelectedSample && SelectedSample->IsRunning()) return DrawFooter();
  // Without a selection there are no details, and the list takes the full width.
  const float width = SelectedSample ? Third() : Width();
  GuiHelper::DrawArea({0, ListTop, width, Height() - ListTop}, false, [this] {
    Gui::ScrollView(_scrollPosition, {}, [this] {
      // By reference, as a click makes SelectedSample point to this very element.
      for (SampleInfo& sample : _samples) DrawSample(sample);
    });
  });
  // Checks again, because a click in the list may have just changed the selection.
  if (SelectedSample) DrawSampleDetails(*SelectedSample);
}

void SampleSelector::DrawStatistics() {
  const auto query = StatisticsQuery::Connections | StatisticsQuery::Cache | StatisticsQuery::Cookies;
  const LibraryStatistics statistics = HttpLibraryManager::GetStatistics(query);
  const float width = Third();
  GuiHelper::DrawArea({0, 0, width, StatisticsHeight}, false, [&] {
    GuiHelper::DrawCenteredText("Connections");
    Gui::Space(5);
    GuiHelper::DrawRow("All", fmt::format("{}", statistics.Connections));
    GuiHelper::DrawRow("Active", fmt::format("{}", statistics.ActiveConnections));
    GuiHelper::DrawRow("Free", fmt::format("{}", statistics.FreeConnections));
    GuiHelper::DrawRow("Recycled", fmt::format("{}", statistics.RecycledConnections));
    GuiHelper::DrawRow("Waiting requests", fmt::format("{}", statistics.RequestsInQueue));
  });
  GuiHelper::DrawArea({width, 0, width, StatisticsHeight}, false, [&] {
    DrawStore("Cache", ResponseCache::IsSupported(), "Pages", statistics.CacheEntityCount, statistics.CacheSize,
              "Clear the cache", [] { ResponseCache::BeginClear(); });
  });
  GuiHelper::DrawArea({2 * width, 0, width, StatisticsHeight}, false, [&] {
    DrawStore("Cookies", CookieJar::CanPersist(), "Cookies", statistics.CookieCount, statistics.CookieJarSize,
              "Delete the cookies", [] { CookieJar::Clear(); });
  });
}

// Only drawn while a sample runs, so SelectedSample is not null.
void SampleSelector::DrawFooter() {
  Gui::Area({0, Height() - FooterHeight, Width(), FooterHeight}, [] {
    Gui::FlexibleSpace();
    Gui::Row([] {
      Gui::FlexibleSpace();
      Gui::Column([] {
        Gui::FlexibleSpace();
        if (Gui::Button("Back", {.minWidth = 100})) SelectedSample->DestroyInstance();
        Gui::FlexibleSpace();
      });
    });
  });
}

void SampleSelector::DrawSample(SampleInfo& sample) {
  if (sample.IsLabel) {
    Gui::Space(15);
    GuiHelper::DrawCenteredText(sample.DisplayName);
    Gui::Space(5);
  } else if (Gui::Button(sample.DisplayName)) {
    SelectedSample = &sample;
  }
}

void SampleSelector::DrawSampleDetails(SampleInfo& sample) {
  // Starts where the list ends: at 1280 x 720 it is 852 wide and 555 high from x = 426.
  const engine::Rect area{Third(), ListTop, 2 * Third(), Height() - ListTop};
  Gui::Box(area);
  Gui::Area(area, [&] {
    Gui::Column([&] {
      GuiHelper::DrawCenteredText(sample.DisplayName);
      Gui::Space(5);
      Gui::Label(sample.Description);
      Gui::FlexibleSpace();
      if (Gui::Button("Start", {.isMain = true})) sample.CreateInstance();
    });
  });
}

}  // namespace net
