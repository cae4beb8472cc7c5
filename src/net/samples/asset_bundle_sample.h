// Downloads a bundle of pictures and shows one of them.
#pragma once

#include "engine/streams/task.h"
#include "net/io/uri.h"
#include "net/samples/gui_helper.h"
#include "net/samples/picture_bundle.h"

namespace net {

class AssetBundleSample final : public SampleScreen {
 private:
  void DrawContent() override;
  engine::Task<> DownloadAssetBundle();
  void ProcessAssetBundle(std::unique_ptr<PictureBundle> bundle);
  void UnloadBundle() { _cachedBundle.reset(); }  // also destroys the picture

  const Uri _bundleUri{GuiHelper::BaseUrl + "/lamps.bundle"};
  std::string _status = "nothing downloaded yet";
  std::unique_ptr<PictureBundle> _cachedBundle;
  engine::Ref<engine::Texture> _texture;
  bool _isDownloading = false;
};

}  // namespace net
