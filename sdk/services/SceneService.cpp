/*
 * Loads the resources from which services are made and manages the lifetime of copied templates.
 * The code here does not depend on the type of the service, so the function templates in the
 * header can share it.
 */
#include "sdk/services/SceneService.h"

#include "engine/app/Application.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"
#include "sdk/assets/ResourcesLoader.h"

namespace Modules::General::Detail {

std::shared_ptr<Engine::SceneObject> LoadTemplate(const std::string& address) {
    return Dodi::ResourcesLoader::Load<Engine::SceneObject>(address);
}

std::shared_ptr<Engine::Config> LoadConfig(const std::string& address) {
    auto config = Engine::App().content.Load<Engine::Config>(address);
    if (!config) Engine::Log::Error("Fail to load Resources asset: " + address);
    return config;
}

SurvivingCopy::SurvivingCopy(const Engine::SceneObject& prefab) : object(&Engine::Copy(prefab)) {
    Engine::App().scenes.MakeSurvive(*object);
}

SurvivingCopy::~SurvivingCopy() {
    // The reference is tested first, so that nothing is destroyed if it no longer refers to an
    // object.
    if (object) object->DestroyNow();
}

} // namespace Modules::General::Detail
