#include "sdk/services/SceneService.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/scene/Copy.h"
#include "engine/scene/Scenes.h"

namespace Modules::General::Detail {

std::shared_ptr<Engine::SceneObject> LoadTemplate(const std::string& address) {
    return Engine::App().content.Load<Engine::SceneObject>(address);
}

std::shared_ptr<Engine::Config> LoadConfig(const std::string& address) {
    return Engine::App().content.Load<Engine::Config>(address);
}

SurvivingCopy::SurvivingCopy(const Engine::SceneObject& prefab) : object(&Engine::Copy(prefab)) {
    Engine::App().scenes.MakeSurvive(*object);
}

SurvivingCopy::~SurvivingCopy() {
    if (object) object->DestroyNow();
}

} // namespace Modules::General::Detail
