#pragma once

#include "base/Curve.h"
#include "engine/text/Text.h"
#include "ui/rewards/PaidRewards.h"
#include "widgets/TweenConfig.h"

#include <vector>

namespace Dodi {

class ScreenTitleLocalize;

/// How a line such as "Tap to open" comes and goes.
struct PressToLabelConfig {
    bool fade = false, scale = true;
    float duration = 0.3f, durationDisappear = 0.3f;
    Base::Curve curveFade = Base::Curve::Linear(), curveDisappearFade = Base::Curve::Linear();
    Base::Curve curveScale = Base::Curve::Linear(), curveDisappearScale = Base::Curve::Linear();

    void Describe(Base::Fields& f);
};

/// Such a line.
struct PressToLabel {
    Engine::Ref<Engine::Text> text;
    PressToLabelConfig config;

    /// Answers after how many seconds it stands there.
    float Show(float delay = 0) const;
    void Hide() const;
};

/// All that a window of rewards says: what they are for, and what the player is to do.
class RewardsWords {
public:
    struct Timings {
        float showTitleDelay = 0.1f;
        float showHeavyTitleDelay = -1;           // of a chest or a sum of coins; below 0 the same
        float showRewardTitleDelay = 0.1f;        // of a second title, after the first
        TweenConfig info{0.2f, "Linear", 0.5f};   // what is said below the title
        PunchConfig infoPunch{{}, 0.5f, 2, 0.4f}; // of it, when it is there
        TweenConfig hideTitle{0.3f, "OutQuad"}, hideRewardTitle{0.3f, "OutQuad"}; // from when he has taken them

        void Describe(Base::Fields& f);
    };

    PressToLabel toOpen, toTake;

    void Describe(Base::Fields& f);
    void Initialize();
    /// Nothing of it can be seen yet.
    void Prepare(const std::string& about) const;

    /// Answer after how many seconds they stand there.
    float ShowTitles(const PaidRewards& paid, bool isHeavy, const Timings& timings, Engine::Component& window) const;
    float ShowInfo(const Timings& timings) const;
    /// The title that is there comes once more.
    void Announce() const;
    void ShowCaption(bool isShown = true) const;
    /// All but the lines.
    void Hide(const Timings& timings) const;

private:
    float ShowTitle(ScreenTitleLocalize& shown, Base::Vector3 scale, float delay, Engine::Component& window) const;

    Engine::Ref<ScreenTitleLocalize> title;
    Engine::Ref<ScreenTitleLocalize> rewardTitle; // a second one, which the template says; may be missing
    Engine::Ref<Engine::Text> description;
    std::vector<Engine::Ref<Engine::SceneObject>> infoTextBox; // the description, with what is below it
    Engine::Ref<Engine::SceneObject> caption;                  // says under the rewards what they are; may be missing
    bool popsTitles = false;                                   // as a whole; else they come letter by letter
    Base::Vector3 titleScale, rewardTitleScale;
};

} // namespace Dodi
