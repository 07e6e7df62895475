#include "widgets/Backdrop.h"

#include "engine/scene/SceneObject.h"

namespace Dodi {

void Backdrop::OnClick(Engine::PointerEvent& /*event*/) {
    if (secondTap.IsDue()) return;
    const auto& button = otherButton && !closeButton->IsLive() ? otherButton : closeButton;
    if (button) button->Press();
}

} // namespace Dodi
