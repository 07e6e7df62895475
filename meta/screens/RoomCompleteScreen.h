#pragma once

#include "engine/particles/ParticleEffect.h"
#include "engine/time/Routine.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RectTransform.h"
#include "ui/frames/BaseFrame.h"

namespace Dodi {

class ScreenTitleLocalize;

/// Large words over a room that is done. They rise out of sight by themselves.
class RoomCompleteScreen final : public BaseFrame {
public:
    /// `onContinue` is told when they begin to rise.
    void Play(bool withParticles, std::function<void()> onContinue = {});

    std::function<void()> OnCloseRequestedByBackButton() override {
        return [] {};
    }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override { originalPosition = words->AnchoredPosition(); }
    void OnHide() override { StopRoutines(); }

private:
    Engine::Routine RiseAndLeave(std::function<void()> onContinue);

    Engine::Ref<Engine::RectTransform> words;
    Engine::Ref<Engine::CanvasGroup> rays; // behind them, and larger: they fade
    Engine::Ref<ScreenTitleLocalize> wellDoneText;
    float particlesDuration = 2; // seconds, until they rise
    bool isNeedShowParticles = true;
    Base::Vector2 originalPosition;
};

/// Something sparkles over a room that has just been opened, and that is all.
class RoomOpenScreen final : public BaseFrame {
public:
    void Play();

    std::function<void()> OnCloseRequestedByBackButton() override {
        return [] {};
    }
    void Describe(Base::Fields& f) override {
        BaseFrame::Describe(f);
        FIELDS(f, fxNewZone);
    }

protected:
    void OnHide() override { isPlaying = false; }
    void Update() override;

private:
    Engine::Ref<Engine::ParticleEffect> fxNewZone;
    bool isPlaying = false;
};

} // namespace Dodi
