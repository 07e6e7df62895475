/*
 * Looks the manager up in the application object instead of keeping a static here.
 */
#include "sdk/gameservices/GpgsManager.h"

#include "engine/app/Application.h"

namespace Modules::General::GooglePlayGameServices {

GpgsManager& GpgsManager::Instance() { return Engine::App().The<GpgsManager>(); }

} // namespace Modules::General::GooglePlayGameServices
