#pragma once

#include <string>

namespace Engine {
class SceneObject;
}

namespace Modules::General {

struct SystemPopup;
class SystemPopupService;

/// Shows a message over everything else, whatever scene comes or goes, until the object is destroyed.
Engine::SceneObject& DrawSystemPopup(SystemPopupService& service, const SystemPopup& popup);
/// A few words that go by themselves.
void DrawToast(const std::string& text);

} // namespace Modules::General
