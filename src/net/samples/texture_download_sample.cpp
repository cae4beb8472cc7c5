/*
 * Downloads a batch of pictures and draws them in a grid. DownloadImages puts a blank texture in
 * each place and sends one request for it; OnImageDownloaded later decodes the data into that same
 * texture, so the grid fills in as answers come. A counter and a flag, reset for each batch, tell
 * whether the whole batch came from the cache.
 */
#include "net/samples/texture_download_sample.h"

#include <fmt/format.h>

#include <vector>

#include "net/http/http_library_manager.h"
#include "net/http/http_request.h"
#include "net/http/http_response.h"
#include "net/io/uri.h"

namespace net {
namespace {

using engine::Gui;

// Must have as many names as _textures has places, since DownloadImages uses one index for both.
constexpr std::array<const char*, 9> ImageNames = {"lamp_standing.png", "barrel.png", "crate_1.png",
                                                   "crate_2.png",       "ladder.png", "lever.png",
                                                   "door.png",          "rope.png",   "lamp_hanging.png"};

std::shared_ptr<engine::Texture> EmptyPicture() { return std::make_shared<engine::Texture>(100, 150); }

}  // namespace

void TextureDownloadSample::Start() {
  HttpSettings::SetMaxConnectionsPerServer(1);
  for (Picture& texture : _textures) texture = EmptyPicture();
}

// The limit belongs to HttpSettings and not to this screen, so the slider's value would otherwise
// outlast it.
void TextureDownloadSample::OnDestroy() { HttpSettings::SetMaxConnectionsPerServer(4); }

void TextureDownloadSample::DownloadImages() {
  // Starts as true and can only be cleared during a batch; until all are counted, DrawContent
  // shows no message.
  _allFromCache = true;
  _finishedCount = 0;
  for (std::size_t i = 0; i < ImageNames.size(); ++i) {
    // The callback shares ownership of this texture, so an answer from an earlier batch decodes
    // into its own old picture and not into the new one.
    const Picture picture = _textures[i] = EmptyPicture();
    const auto onDownloaded = [self = engine::Ref(this), picture](HttpRequest& request,
                                                                  const HttpResponsePtr& response) {
      // The answer may come after the screen is gone, hence the test.
      if (self) self->OnImageDownloaded(request, response, *picture);
    };
    std::make_shared<HttpRequest>(Uri(_imageBaseUrl + ImageNames[i]), onDownloaded)->Send();
  }
}

void TextureDownloadSample::OnImageDownloaded(const HttpRequest& request, const HttpResponsePtr& response,
                                              engine::Texture& picture) {
  // Failures count too; a single one clears the flag for the whole batch.
  ++_finishedCount;
  // The state is tested first, so the response is not touched unless the request finished.
  const bool hasArrived = request.State() == RequestState::Finished && response->IsSuccess();
  _allFromCache = _allFromCache && hasArrived && response->IsFromCache;
  if (hasArrived) {
    picture.Decode(response->Data);
  } else {
    ReportOutcome(request, response);
  }
}

void TextureDownloadSample::DrawContent() {
  Gui::ScrollView(_scrollPosition, {}, [this] {
    std::vector<engine::Ref<engine::Texture>> pictures;
    for (const Picture& texture : _textures) pictures.emplace_back(texture.get());
    Gui::PictureGrid(pictures, 3);
    if (_finishedCount == std::ssize(_textures) && _allFromCache) {
      GuiHelper::DrawCenteredText("All pictures came from the cache");
    }
    Gui::FlexibleSpace();
    Gui::Row([] {
      const int limit = HttpSettings::MaxConnectionsPerServer();
      Gui::Label("Connections at once", {.minWidth = 150});
      Gui::Label(fmt::format("{}", limit), {.minWidth = 20});
      // Runs at each draw. The cast cuts off the fraction, so 3.7 sets a limit of 3.
      HttpSettings::SetMaxConnectionsPerServer(
          static_cast<std::uint8_t>(Gui::Slider(static_cast<float>(limit), 1, 10)));
    });
    if (Gui::Button("Download", {.isMain = true})) DownloadImages();
  });
}

}  // namespace net
