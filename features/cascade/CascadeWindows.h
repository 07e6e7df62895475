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

/// What the player is to collect now, and what for. Of an event that he cannot join yet it says when he can.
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

class CascadeEventView final : public Engine::Component {
public:
    Engine::Ref<PrizeView> prize;
    Base::Signal<> LockTouched; // and there is nothing else to say

    /// With the progress of the step that is being filled; below 0 it is still to come.
    void Show(int number, int progress, int target) const;
    void ShowCompleted(int number, int target) const;
    /// A line leads to those beside it.
    void Connect(bool hasNext, bool hasPrevious) const;
    /// It fills before the player's eyes. Answers when that is done.
    float PlayCompleted(float delay) const;
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void SetCompleted(bool isCompleted) const;

    Engine::Ref<Engine::Text> number, barText;
    Engine::Ref<PaddingProgressBar> bar;
    Engine::Ref<Engine::SceneObject> slotIcon, slotCompleteIcon; // behind the number
    Engine::Ref<Engine::SceneObject> check, lock, active, topLine, bottomLine;
    Engine::Ref<Engine::Button> button;
    float fillTime = 0.5f;
    Base::Connection click;
};

/// All steps of an event, from the first one at the bottom to the last one at the top.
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
    Engine::Ref<PaddingProgressBar> bar; // of the step that is being filled
    Engine::Ref<PrizeView> prize;
    Engine::Ref<LiveText> timer;
    Engine::Ref<Engine::ScrollView> list;
    Engine::Ref<Engine::SceneObject> rows;
    Engine::Ref<CascadeEventView> rowSample; // a template
    Engine::Ref<RewardListTooltip> tooltip;
    Engine::Ref<TextTooltip> lockedTooltip;
    Engine::Ref<Engine::Button> infoButton;
    std::function<bool()> isOver;
    Base::Connections clicks, rowClicks;
};

} // namespace Dodi
