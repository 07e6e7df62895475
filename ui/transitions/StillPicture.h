#pragma once

#include "engine/scene/Ref.h"
#include "engine/ui/CanvasGroup.h"

namespace Dodi {

/// What the player sees when it is made stays before his eyes, whatever changes behind it, and then fades away.
class StillPicture final {
public:
    StillPicture() = default;
    StillPicture(const StillPicture&) = delete;
    ~StillPicture() { FadeOut(); }

    /// Nothing, where nothing is drawn.
    void Take();
    void FadeOut();

private:
    Engine::Ref<Engine::CanvasGroup> picture;
};

} // namespace Dodi
