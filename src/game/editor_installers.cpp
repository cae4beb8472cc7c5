/*
 * Adds the editor's services to those that the base installer of the scene binds. Both installers
 * call the base first and then share InstallEditor, which differs only in the editor model and the
 * projection.
 */
#include "game/editor_installers.h"

#include "engine/assets/component_type.h"
#include "engine/device/outside.h"
#include "screens/editors/area_exporter.h"
#include "screens/editors/catalog_model.h"
#include "screens/editors/level_editor_model.h"
#include "screens/editors/object_choice_model.h"

namespace game {

using engine::Container;

REGISTER_COMPONENT(SceneInstallerA);
REGISTER_COMPONENT(SceneInstallerC);

template <class Editor>
static void InstallEditor(Container& container, ui::EditorProjection projection) {
  // Binding the editor as ObjectChoiceModel too lets code that serves both editors ask for either
  // through one type.
  container.Bind<Editor>().template As<ui::ObjectChoiceModel>();
  container.Bind<ui::CatalogModel>();
  container.Bind<engine::FileSharing>().From(engine::Outside::Get().sharing);
  container.Bind<ui::AreaExporter>();
  // The projection is captured by value, since the container can call this factory after
  // InstallEditor has returned.
  container.Bind<ui::LevelEditorModel>().From(
      [projection]() { return std::make_unique<ui::LevelEditorModel>(projection); });
}

void SceneInstallerA::Install(Container& container) {
  LevelInstaller::Install(container);
  InstallEditor<ui::AreaEditorModel>(container, ui::EditorProjection::Flat);
}

void SceneInstallerC::Install(Container& container) {
  SceneInstallerD::Install(container);
  InstallEditor<ui::BoardModeModel>(container, ui::EditorProjection::Isometric);
}

}  // namespace game
