/*
 * Downloads a large file in fragments, counts the bytes and can continue after an interruption.
 * The byte count and the file's length live in the preferences, so they outlast the screen. A
 * stored count means an unfinished download: it sets the range of the next request and the
 * button's caption, and is deleted on completion. The fragments are only counted; their contents
 * are not kept.
 */
#include "net/samples/large_file_download_sample.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/base/preferences.h"
#include "engine/base/text.h"
#include "net/http/http_request.h"
#include "net/http/http_response.h"
#include "net/io/uri.h"

namespace net {

using engine::Gui;
using engine::Preferences;

void LargeFileDownloadSample::Start() {
  if (Preferences::Has(LengthKey)) ShowProgress();
}

// 524288 of 2097152 bytes give 0.25. A length of 0 gives no finite number, which DrawContent shows
// as an unknown part.
void LargeFileDownloadSample::ShowProgress() {
  _progress =
      static_cast<float>(Preferences::GetInt(DownloadedKey)) / static_cast<float>(Preferences::GetInt(LengthKey));
}

void LargeFileDownloadSample::StreamLargeFile() {
  const auto request = std::make_shared<HttpRequest>(Uri(SampleAddresses::LargeFile));
  _wantsRest = Preferences::Has(DownloadedKey);
  if (_wantsRest) {
    // Offsets begin at 0, so after 1000 counted bytes the first missing one is at 1000, the count
    // itself.
    request->SetRangeHeader(Preferences::GetInt(DownloadedKey));
  } else {
    Preferences::Set(DownloadedKey, 0);
  }
  request->SetDisableCache(true);
  request->SetUseStreaming(true);
  request->SetStreamFragmentSize(_fragmentSize);
  _request.Send(request,
                [this](HttpRequest& ended, const HttpResponsePtr& response) { OnRequestFinished(ended, response); });
}

// Runs repeatedly while fragments arrive, in the state Processing, and once more at the end.
void LargeFileDownloadSample::OnRequestFinished(HttpRequest& request, const HttpResponsePtr& response) {
  if (request.State() == RequestState::Processing) {
    TakeFragments(*response);
    _status = "downloading";
    return;
  }
  if (request.State() != RequestState::Finished || !response->IsSuccess()) {
    // The stored count is beyond the end of the file, so start again.
    if (response && response->StatusCode == 416) Preferences::Delete(DownloadedKey);
    _status = ReportOutcome(request, response);
    return;
  }
  // Takes the fragments that came after the last call, so that the count is complete before the
  // status is decided.
  TakeFragments(*response);
  _status = "the server stopped early";
  // Keeps the count, so the next attempt continues from there.
  if (!response->IsStreamingFinished) return;
  _status = "complete";
  Preferences::Delete(DownloadedKey);
  Preferences::Save();
}

// _wantsRest is cleared by the first successful answer, so a 200 resets the count just once and
// later fragments add up. The reset must precede ProcessFragments.
void LargeFileDownloadSample::TakeFragments(HttpResponse& response) {
  const auto fragments = response.GetStreamedFragments();
  // Drops the body of an error page, which must not count as part of the file.
  if (!response.IsSuccess()) return;
  // Stored only once, because a partial answer gives the length of the rest: after 1000 of 4000
  // bytes it says 3000.
  if (!Preferences::Has(LengthKey)) {
    const std::string* const length = response.GetFirstHeaderValue("content-length");
    int bytes = 0;
    if (length && engine::TryParse(*length, bytes)) Preferences::Set(LengthKey, bytes);
  }
  // A server that cannot resume sends the whole file again.
  if (std::exchange(_wantsRest, false) && response.StatusCode == 200) Preferences::Set(DownloadedKey, 0);
  ProcessFragments(fragments);
}

void LargeFileDownloadSample::ProcessFragments(const std::vector<PooledBuffer>& fragments) {
  if (fragments.empty()) return;
  std::int64_t downloaded = Preferences::GetInt(DownloadedKey);
  for (const PooledBuffer& fragment : fragments) downloaded += std::ssize(ByteView(fragment));
  Preferences::Set(DownloadedKey, static_cast<int>(std::min<std::int64_t>(downloaded, INT32_MAX)));
  // Saved after every batch, so little is lost if the program ends abruptly.
  Preferences::Save();
  ShowProgress();
}

void LargeFileDownloadSample::DrawContent() {
  Gui::Label("Status: " + _status);
  Gui::Space(5);
  const std::string part = std::isfinite(_progress) ? fmt::format("{:.1f} %", _progress * 100) : "an unknown part";
  Gui::Label(fmt::format("{} of {} MB", part, Preferences::GetInt(LengthKey) / 1048576));
  Gui::Slider(_progress, 0, 1);
  Gui::Space(50);
  // The fragment size is read when a request starts, so its slider is shown only between
  // downloads.
  if (!_request.IsUnderWay()) {
    Gui::Label(fmt::format("Fragments of {:.1f} KB", static_cast<float>(_fragmentSize) / 1024));
    _fragmentSize = static_cast<int>(Gui::Slider(static_cast<float>(_fragmentSize), 4096, 10485760));
    Gui::Space(5);
    const bool isBegun = Preferences::Has(DownloadedKey);
    if (Gui::Button(isBegun ? "Continue" : "Download", {.isMain = true})) StreamLargeFile();
  } else if (_request.Get()->State() == RequestState::Processing && Gui::Button("Abort")) {
    _request.Get()->Abort();
  }
}

}  // namespace net
