/*
 * Gives its object and the listed members one common block, which has the state of bedrock from
 * Start until OnDestroy clears it.
 */
#include "world/placing/object_group_registrar.h"

#include "engine/assets/component_type.h"
#include "world/placing/cell_block_model.h"

namespace world {

REGISTER_COMPONENT(ObjectGroupRegistrar);

void ObjectGroupRegistrar::Start() {
  std::vector<foundation::ZerrelComposite::Scope> scopes(_members.begin(), _members.end());
  scopes.emplace_back(GetObject());
  _group = foundation::ZerrelExtensions::ForwardPair<CellBlockModel>(scopes);
  // Copies the state instead of using the shared Bedrock() block, which OnDestroy would otherwise
  // clear for everyone.
  _group->State.Set(CellBlockModel::Bedrock()->State.Value());
}

void ObjectGroupRegistrar::OnDestroy() {
  if (_group) _group->State.Set(CellBlockModel::Cleared()->State.Value());
}

}  // namespace world
