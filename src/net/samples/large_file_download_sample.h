// Downloads a large file piece by piece and resumes after an interruption, even after a restart of the program. It
// stores only the number of bytes received, not the file.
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
  float _progress = 0;  // 0 to 1; not finite while the length is unknown
  int _fragmentSize = 4096;
  bool _wantsRest = false;  // the server was asked to resume
};

}  // namespace net
