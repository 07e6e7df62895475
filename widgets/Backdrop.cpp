#include "widgets/Backdrop.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"

namespace Dodi {

void Backdrop::OnClick(Engine::PointerEvent& /*event*/) {
    if (closeButton) closeButton->Press();
}

} // namespace Dodi
