#pragma once

#include "engine/scene/Ref.h"
#include "ui/frames/BaseFrame.h"

#include <vector>

namespace Engine {
class Button;
class Image;
class ScrollView;
class Text;
} // namespace Engine

namespace Dodi {

class CascadeEventStorage;
class LiveText;
class PaddingProgressBar;
class PrizeView;
class RewardListTooltip;
class TextTooltip;
struct CascadeEventConfig;

/// Presents the current step: what to collect, and the reward. For an event that is still locked, shows the level that
/// unlocks it.
class CascadeEventStartWindow final : public BaseFrame {
public:
    std::function<void()> OnPlay;

    void Show(const CascadeEventConfig& event, int step, int progress, std::function<std::string()> timeLeft);
    void ShowLocked(const CascadeEventConfig& event, int level);

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    Engine::Ref<Engine::Text> title, description, barText;
    Engine::Ref<Engine::Image> icon;
    Engine::Ref<PaddingProgressBar> bar;
    Engine::Ref<PrizeView> prize;
    Engine::Ref<LiveText> timer;
    Engine::Ref<RewardListTooltip> tooltip;
    Engine::Ref<Engine::SceneObject> lock;
    Engine::Ref<Engine::Button> playButton;
    std::string descriptionLocalizationKey = "cascade.collect";
    Base::Connections clicks;
};

/// Row of the CascadeEventWindow: one step of the event.
class CascadeEventView final : public Engine::Component {
public:
    Engine::Ref<PrizeView> prize;
    Base::Signal<> LockTouched; // raised for a touch on a locked step whose reward needs no explanation

    /// Shows a step that is not full. `progress` below 0 means that the step is still locked.
    void Show(int stepNumber, int progress, int target) const;
    void ShowCompleted(int stepNumber, int target) const;
    /// Shows or hides the lines to the neighbouring steps.
    void Connect(bool hasNext, bool hasPrevious) const;
    /// Fills the bar after `delay` seconds. Returns the time at which the bar is full, also in seconds from now.
    float PlayCompleted(float delay) const;
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void SetCompleted(bool isCompleted) const;

    Engine::Ref<Engine::Text> number, barText;
    Engine::Ref<PaddingProgressBar> bar;
    Engine::Ref<Engine::SceneObject> slotIcon, slotCompleteIcon; // backgrounds of the number
    Engine::Ref<Engine::SceneObject> check, lock, active, topLine, bottomLine;
    Engine::Ref<Engine::Button> button;
    float fillTime = 0.5f;
    Base::Connection click;
};

/// Window with all steps of an event, from the first one at the bottom to the last one at the top.
class CascadeEventWindow final : public BaseFrame {
public:
    std::function<void()> OnInfo;

    void Show(const CascadeEventConfig& event, const CascadeEventStorage& save, std::function<std::string()> timeLeft,
              std::function<bool()> isNowOver);

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void Update() override;

private:
    Engine::Ref<Engine::Text> title, barText;
    Engine::Ref<Engine::Image> icon;
    Engine::Ref<PaddingProgressBar> bar; // progress of the current step
    Engine::Ref<PrizeView> prize;
    Engine::Ref<LiveText> timer;
    Engine::Ref<Engine::ScrollView> list;
    Engine::Ref<Engine::SceneObject> rows;
    Engine::Ref<CascadeEventView> rowSample; // template of a row
    Engine::Ref<RewardListTooltip> tooltip;
    Engine::Ref<TextTooltip> lockedTooltip;
    Engine::Ref<Engine::Button> infoButton;
    std::function<bool()> isOver;
    Base::Connections clicks, rowClicks;
};

} // namespace Dodi
