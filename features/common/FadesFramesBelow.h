#pragma once

#include "engine/motion/Tween.h"
#include "ui/frames/BaseFrame.h"

namespace Engine {
class CanvasGroup;
}

namespace Dodi {

/// Fades out all layers below its frame (home screen, counters, windows) while the frame is shown.
class FadesFramesBelow final : public Engine::Component, public IActiveChangeHandler {
public:
    void ActiveChangeHandle(bool isShown) override;
    void Describe(Base::Fields& f) override { FIELDS(f, duration); }

protected:
    void Destroyed() override { ActiveChangeHandle(false); }

private:
    static bool IsHidden(const UiManager& ui, const Engine::CanvasGroup& layer);

    float duration = 0.1f; // seconds
    std::vector<Engine::Ref<Engine::CanvasGroup>> faded;
};

} // namespace Dodi
