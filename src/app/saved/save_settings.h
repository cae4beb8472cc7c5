// The pass phrases of the saved files: content/config/SaveSettings.json. Changing one makes all existing files of that
// kind unreadable.
#pragma once

#include <string>

#include "foundation/catalogs/single_asset.h"

namespace app {

class SaveSettings : public foundation::SingleAsset<SaveSettings> {
 public:
  std::string WalletPassPhrase;
  std::string ProgressPassPhrase;
  std::string OffersPassPhrase;

  static auto Fields() {
    return engine::FieldList(engine::Field("walletPassPhrase", &SaveSettings::WalletPassPhrase),
                             engine::Field("progressPassPhrase", &SaveSettings::ProgressPassPhrase),
                             engine::Field("offersPassPhrase", &SaveSettings::OffersPassPhrase));
  }
};

}  // namespace app
