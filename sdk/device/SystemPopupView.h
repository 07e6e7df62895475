#pragma once

#include <string>

namespace Engine {
class SceneObject;
}

namespace Modules::General {

struct SystemPopup;
class SystemPopupService;

/// Draws a message above everything else. It survives changes of the scene; destroy the returned object to close it.
Engine::SceneObject& DrawSystemPopup(SystemPopupService& service, const SystemPopup& popup);
/// Shows a short message for two seconds.
void DrawToast(const std::string& text);

} // namespace Modules::General
