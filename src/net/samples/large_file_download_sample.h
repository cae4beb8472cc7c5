// Downloads a large file piece by piece, and goes on where it was interrupted, also after a new start of the program.
// It keeps none of the file, only how much has come.
#pragma once

#include "net/http/owned_request.h"
#include "net/io/buffer_pool.h"
#include "net/samples/gui_helper.h"

namespace net {

class LargeFileDownloadSample final : public SampleScreen {
 public:
  static constexpr const char* LengthKey = "samples.file length";
  static constexpr const char* DownloadedKey = "samples.file downloaded";

  void Start() override;

 private:
  void DrawContent() override;
  void StreamLargeFile();
  void OnRequestFinished(HttpRequest& request, const HttpResponsePtr& response);
  void TakeFragments(HttpResponse& response);
  void ProcessFragments(const std::vector<PooledBuffer>& fragments);
  void ShowProgress();

  OwnedRequest _request;
  std::string _status;
  float _progress = 0;  // 0 to 1; no such number while the length is unknown
  int _fragmentSize = 4096;
  bool _wantsRest = false;  // asked the server to go on where we are
};

}  // namespace net
