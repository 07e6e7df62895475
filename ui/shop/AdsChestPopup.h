#pragma once

#include "engine/motion/Tween.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "ui/frames/BaseFrame.h"
#include "ui/widgets/Widgets.h"

namespace Dodi {

/// View of the chest that fills with each rewarded ad: a progress bar or, when it is full, a button that opens it.
class AdsChestView final : public Engine::Component {
public:
    Base::Signal<> OnClaimPressed, OnInfoPressed;

    /// Moves the bar from `countBefore` watched ads to `count`. `fullCount` is the number that fills the chest.
    Engine::Tween SetData(int countBefore, int count, int fullCount);
    Base::Vector3 ChestPlace() const { return chest->Position(); }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void SetState(int count, int fullCount) const;
    void SetProgress(float fraction);

    Engine::Ref<PaddingProgressBar> bar;
    Engine::Ref<Engine::Text> counter;
    Engine::Ref<Engine::SceneObject> chest, fill;                                  // fill: of the bar
    std::string progressBarParticles = "ui/Sparks", appearParticles = "ui/Sparks"; // when it moves, and when it is full
    Engine::Ref<Engine::Button> claimButton, infoButton;
};

/// Lets the chest slide in from the side after a rewarded ad, and out again. At home, a full chest stays for some
/// seconds, in which the player can open it, but not longer than until a touch beside it.
class AdsChestPopup final : public BaseFrame {
public:
    AdsChestView& Chest() const { return *adsChestView; }

    void ShowAdsChest(int countBefore, int count, int fullCount, std::function<bool()> isAtHome);

    std::function<void()> OnCloseRequestedByBackButton() override { return nullptr; }
    void Describe(Base::Fields& f) override;

protected:
    void Update() override;
    void OnHide() override;

private:
    void SlideOut();

    Engine::Ref<AdsChestView> adsChestView;
    float height = -270, heightInLevels = -565; // below the goals and moves
    float bounce = 40, step = 0.21f;            // how far the chest overshoots, and seconds of each move
    float timeToOpen = 6;                       // seconds in which a full chest waits for a touch
    float offscreenX = 0;
    bool isWaiting = false; // for a touch
    std::function<bool()> isAtHome;
    Engine::Sequence sliding;
};

/// Explains how rewarded ads fill the chest.
class AdsChestInfoWindow final : public BaseFrame {
public:
    void SetProgress(int count, int fullCount);

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    Engine::Ref<PaddingProgressBar> bar;
    Engine::Ref<Engine::Text> counter;
    Engine::Ref<Engine::Button> acceptButton;
    Base::Connections clicks;
};

} // namespace Dodi
