/*
 * Downloads a bundle when the button is pressed and shows a picture from it. DrawContent starts
 * the coroutine DownloadAssetBundle, which reports its progress through _status and hides the
 * button through _isDownloading, so two downloads cannot overlap.
 */
#include "net/samples/asset_bundle_sample.h"

#include <fmt/format.h>

#include "engine/streams/waits.h"
#include "net/http/http_request.h"
#include "net/http/http_response.h"

namespace net {

using engine::Gui;

void AssetBundleSample::DrawContent() {
  Gui::Label("Status: " + _status);
  if (_texture) Gui::Picture(*_texture, {.maxHeight = 256});
  if (!_isDownloading && Gui::Button("Download", {.isMain = true})) {
    // The old bundle goes first, and its picture with it.
    UnloadBundle();
    Run(DownloadAssetBundle());
  }
}

engine::Task<> AssetBundleSample::DownloadAssetBundle() {
  _isDownloading = true;
  const auto request = std::make_shared<HttpRequest>(_bundleUri);
  request->Send();
  _status = "downloading ";
  while (request->MoveNext()) {
    // Waits between polls without blocking the screen; each round adds a dot to the status.
    co_await engine::Seconds(0.1f);
    _status += ".";
  }
  const HttpResponsePtr response = request->Response();
  // The state comes first, so the response is looked into only after the request has finished.
  if (request->State() == RequestState::Finished && response->IsSuccess()) {
    _status = fmt::format("downloaded, from the cache: {}", response->IsFromCache ? "yes" : "no");
    ProcessAssetBundle(PictureBundle::Load(response->Data));
  } else {
    _status = ReportOutcome(*request, response);
  }
  _isDownloading = false;
}

void AssetBundleSample::ProcessAssetBundle(std::unique_ptr<PictureBundle> bundle) {
  if (!bundle) return;
  // The bundle must be kept as long as the picture is shown, since destroying it destroys the
  // picture.
  _cachedBundle = std::move(bundle);
  _texture = _cachedBundle->Find("lamp");
}

}  // namespace net
