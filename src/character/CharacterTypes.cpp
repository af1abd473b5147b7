/*
 * Enters six component types with the engine, which has to happen before a scene that names one of
 * them is loaded.
 */
#include "character/CharacterTypes.h"

#include "character/AssetEfaManager.h"
#include "character/CharacterManager.h"
#include "character/OrthographicCameraSetup.h"
#include "character/import/CharacterComponent.h"
#include "character/material/TattooRenderer.h"

void RegisterCharacterTypes() {
    engine::RegisterTypes<AssetEfaManager, CharacterManager, OrthographicCameraSetup>();
    engine::RegisterTypes<Kovrel::Efa::CharacterComponent, EquipmentController, TattooRenderer>();
}
