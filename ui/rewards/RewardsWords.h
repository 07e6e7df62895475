#pragma once

#include "base/Curve.h"
#include "engine/text/Text.h"
#include "ui/rewards/PaidRewards.h"
#include "widgets/TweenConfig.h"

#include <vector>

namespace Dodi {

class ScreenTitleLocalize;

/// How a line such as "Tap to open" appears and disappears.
struct PressToLabelConfig {
    bool fade = false, scale = true;
    float duration = 0.3f, durationDisappear = 0.3f;
    Base::Curve curveFade = Base::Curve::Linear(), curveDisappearFade = Base::Curve::Linear();
    Base::Curve curveScale = Base::Curve::Linear(), curveDisappearScale = Base::Curve::Linear();

    void Describe(Base::Fields& f);
};

/// Line that asks for a touch.
struct PressToLabel {
    Engine::Ref<Engine::Text> text;
    PressToLabelConfig config;

    /// Returns the seconds until the line is there.
    float Show(float delay = 0) const;
    void Hide() const;
};

/// Texts of a RewardsWindow: titles, a description, and lines that ask for a touch.
class RewardsWords {
public:
    struct Timings {
        float showTitleDelay = 0.1f;
        float showHeavyTitleDelay = -1;           // for a chest or a pile of coins; negative = the same
        float showRewardTitleDelay = 0.1f;        // from the first title to the second
        TweenConfig info{0.2f, "Linear", 0.5f};   // text below the title
        PunchConfig infoPunch{{}, 0.5f, 2, 0.4f}; // of this text, when it is there
        TweenConfig hideTitle{0.3f, "OutQuad"}, hideRewardTitle{0.3f, "OutQuad"}; // when the rewards are taken

        void Describe(Base::Fields& f);
    };

    PressToLabel toOpen, toTake;

    void Describe(Base::Fields& f);
    void Initialize();
    /// Hides all texts, and sets the description.
    void Prepare(const std::string& text) const;

    /// Both return the seconds until the texts are there.
    float ShowTitles(const PaidRewards& paid, bool isHeavy, const Timings& timings, Engine::Component& window) const;
    float ShowInfo(const Timings& timings) const;
    /// Plays the appearance of the title again.
    void ReplayTitle() const;
    void ShowCaption(bool isShown = true) const;
    /// Hides everything except `toOpen` and `toTake`.
    void Hide(const Timings& timings) const;

private:
    float ShowTitle(ScreenTitleLocalize& titleText, Base::Vector3 scale, float delay, Engine::Component& window) const;

    Engine::Ref<ScreenTitleLocalize> title;
    Engine::Ref<ScreenTitleLocalize> rewardTitle; // second one, with the text of the template; may be missing
    Engine::Ref<Engine::Text> description;
    std::vector<Engine::Ref<Engine::SceneObject>> infoTextBox; // the description and what lies below it
    Engine::Ref<Engine::SceneObject> caption;                  // text of the template below the rewards; may be missing
    bool popsTitles = false;                                   // titles pop up as a whole; otherwise letter by letter
    Base::Vector3 titleScale, rewardTitleScale;
};

} // namespace Dodi
