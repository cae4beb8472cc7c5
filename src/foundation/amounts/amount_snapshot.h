// The amounts of all kinds at one moment: the wallet may change, its snapshot does not.
//
//   const AmountSnapshot before = wallet.GetSnapshot();
#pragma once

#include <map>
#include <utility>

#include "foundation/amounts/amounts.h"

namespace foundation {

class AmountSnapshot {
 public:
  AmountSnapshot() = default;  // all 0
  explicit AmountSnapshot(std::map<AmountKind, int> amounts) : _amounts(std::move(amounts)) {}

  int Get(AmountKind kind) const {
    const auto found = _amounts.find(kind);
    return found == _amounts.end() ? 0 : found->second;
  }

  bool operator==(const AmountSnapshot&) const = default;

 private:
  std::map<AmountKind, int> _amounts;
};

}  // namespace foundation
