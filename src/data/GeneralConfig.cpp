/*
 * Ties the row classes of these supporting tables to the database: each Describe names the table,
 * its key and its other columns. A member that isn't listed here is no column.
 */
#include "data/GeneralConfig.h"

namespace Kovrel::KVS::DB {

void GeneralConfig::Describe(engine::TypeBuilder<GeneralConfig>& type) {
    type.Table("general_config");
    KEY(GeneralConfigId);
    COLUMNS(Key, Value);
}

void Animation::Describe(engine::TypeBuilder<Animation>& type) {
    type.Table("animation");
    KEY(AnimationId);
    COLUMNS(AssetLibraryAnimationId, AnimationName);
}

void AppLibrary3dLayerConflicts::Describe(engine::TypeBuilder<AppLibrary3dLayerConflicts>& type) {
    type.Table("app_library3d_layer_conflicts");
    KEY(AppLibrary3dLayerConflictId);
    COLUMNS(AppLibrary3dLayer1Id, AppLibrary3dLayer2Id);
}

void AppLibrary3dLayerList::Describe(engine::TypeBuilder<AppLibrary3dLayerList>& type) {
    // This table and the next two run their names together, unlike `app_library3d_layer_conflicts`
    // above. The names are given as literals, so renaming a class leaves its table as it is.
    type.Table("applibrary3dlayerlist");
    KEY(AppLibrary3dLayerId);
    COLUMNS(LayerName, RenderQueue);
}

void AppLibrary3dTemplateLayer::Describe(engine::TypeBuilder<AppLibrary3dTemplateLayer>& type) {
    type.Table("applibrary3dtemplatelayer");
    KEY(AppLibrary3dTemplateLayerId);
    COLUMNS(AppLibrary3dTemplateId, AppLibrary3dLayerId);
}

void AppLibrary3dTextureLayer::Describe(engine::TypeBuilder<AppLibrary3dTextureLayer>& type) {
    type.Table("applibrary3dtexturelayer");
    KEY(AppLibrary3dTextureLayerId);
    COLUMNS(AppLibrary3dTextureId, AppLibrary3dLayerId);
}

}  // namespace Kovrel::KVS::DB
