// Downloads nine pictures in parallel and shows them as they arrive. A slider limits the number of connections.
#pragma once

#include <array>

#include "net/samples/gui_helper.h"

namespace net {

class TextureDownloadSample final : public SampleScreen {
 public:
  void Start() override;
  void OnDestroy() override;

 private:
  using Picture = std::shared_ptr<engine::Texture>;

  void DrawContent() override;
  void DownloadImages();
  void OnImageDownloaded(const HttpRequest& request, const HttpResponsePtr& response, engine::Texture& picture);

  const std::string _imageBaseUrl = GuiHelper::BaseUrl + "/pictures/";
  std::array<Picture, 9> _textures;
  bool _allFromCache = false;
  int _finishedCount = 0;
  engine::Vec2 _scrollPosition;
};

}  // namespace net
