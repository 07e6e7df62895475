#pragma once

#include "engine/particles/ParticleEffect.h"
#include "engine/time/Routine.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RectTransform.h"
#include "ui/frames/BaseFrame.h"

namespace Dodi {

class ScreenTitleLocalize;

/// Congratulation over a finished room. The words rise out of the screen, and the frame closes.
class RoomCompleteScreen final : public BaseFrame {
public:
    /// `onContinue` is called when the words begin to rise.
    void Play(bool withParticles, std::function<void()> onContinue = {});

    /// The back button does nothing until the frame closes by itself.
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
    Engine::Ref<Engine::CanvasGroup> rays; // behind the words; they fade while those rise
    Engine::Ref<ScreenTitleLocalize> wellDoneText;
    float particlesDuration = 2; // seconds until the words rise
    bool isNeedShowParticles = true;
    Base::Vector2 originalPosition;
};

/// Particles over a room that has just been opened. The frame closes when they end.
class RoomOpenScreen final : public BaseFrame {
public:
    void Play();

    /// The back button does nothing until the frame closes by itself.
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
