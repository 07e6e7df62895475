#pragma once

#include "base/EnumNames.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"

#include <limits>
#include <optional>
#include <string>
#include <vector>

namespace Engine {
class CanvasGroup;
class RectTransform;
class Text;
} // namespace Engine

namespace Dodi {

/// A panel that grows out of nothing and goes with the next touch.
class StaticTooltip : public Engine::Component {
public:
    void Show(bool immediately = false);
    void Hide(bool immediately = false);
    bool Visible() const { return isVisible; }

    /// While somebody else controls it, touches don't hide it.
    void SetControlledByOtherProcess(bool value) { isControlledByOtherProcess = value; }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

    Engine::Ref<Engine::RectTransform> container;
    Base::Vector3 shownScale;
    bool isControlledByOtherProcess = false;

private:
    /// What swells when it comes: the panel where it stands.
    virtual Engine::SceneObject& Growing() const;
    void Lead(float alpha, Base::Vector3 scale);

    Engine::Ref<Engine::CanvasGroup> canvasGroup;
    float showDuration = 0.3f;

    bool isVisible = false;
    std::int64_t shownInFrame = 0;
    Engine::Sequence sequence;
};

/// Where a tooltip stands, as seen from what it explains.
enum class TooltipAlign { Down, Up, Left, Right };
ENUM_NAMES(TooltipAlign, Down, Up, Left, Right);

/// Explains something on the screen, with an arrow to it. It stays inside the screen, or another area: it slides along
/// its edges, and goes to the other side of what it explains where there is no room.
class Tooltip : public StaticTooltip {
public:
    /// The target is a point in the world; without one it is the last one, at first the tooltip's own place.
    void ShowTooltip(std::optional<Base::Vector3> targetPosition = {}, TooltipAlign preferredAlign = TooltipAlign::Down,
                     float offset = 100, bool immediately = false);

    /// Beside that, on the usual side; for what lies low in a list, above it.
    void Explain(const Engine::SceneObject& target);
    Engine::RectTransform& ContentRect() const { return *container; }
    float Height() const;
    /// Up for what lies in the lower part of a list.
    TooltipAlign DetectVerticalAlign(Base::Vector3 targetPosition, const Engine::RectTransform& viewPort) const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    /// All of it: the panel comes out of what it explains.
    Engine::SceneObject& Growing() const override { return Object(); }
    void Place(Base::Vector3 target, TooltipAlign align, float offset);
    void PlaceArrow(TooltipAlign align);

    Engine::Ref<Engine::RectTransform> limitRect, arrow;
    Engine::Ref<Engine::SceneObject> arrowUp, arrowDown;
    std::string showSound;
    bool hideOnWindowOpen = true;
    bool keepInitialScale = false;                // it comes in the scale of its template, and not in 1
    bool setInitialScaleAlways = false;           // before it finds its place, too
    TooltipAlign usualAlign = TooltipAlign::Down; // of what it explains, unless that lies low in a list
    float usualOffset = 100;                      // so far away

    std::optional<Base::Vector3> lastTarget;
    Base::Connections windows;
};

class TextTooltip final : public Tooltip {
public:
    static constexpr double UntilTouched = std::numeric_limits<double>::infinity();
    /// Says something beside `target` for so many seconds, and not after the next touch.
    static void ShowFor(double seconds, Engine::SceneObject& target, std::string text, TooltipAlign align);

    void SetContent(std::string text);

    void Describe(Base::Fields& f) override;

protected:
    void Update() override;

private:
    Engine::Ref<Engine::Text> textContent;
    bool isForOnce = false; // it goes for good
};

/// Says something beside a place for a moment, again and again.
class MomentaryTooltip final : public Engine::Component {
public:
    /// Each number has a text of its own, or none.
    void Show(int number = 1);
    bool IsSeen() const { return textTooltip->Visible(); }
    void Describe(Base::Fields& f) override { FIELDS(f, textTooltip, target, align, textKeys, visibleDelay); }

private:
    Engine::Ref<TextTooltip> textTooltip;
    Engine::Ref<Engine::SceneObject> target;
    TooltipAlign align = TooltipAlign::Right;
    std::vector<std::string> textKeys;
    float visibleDelay = 2; // seconds
};

/// Shows what there is to win, in one or two rows with plus signs between, and perhaps says what for.
class RewardListTooltip final : public Tooltip {
public:
    void ClearRewards();
    /// None: there is nothing to say.
    void SetText(const std::string& text) const;
    /// How many there are going to be.
    void SetItemsCapacity(int count);
    /// Copies the template behind those that are there.
    Engine::SceneObject& CreateRewardItem(const Engine::SceneObject& view);

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::SceneObject> topParent, bottomParent;
    Engine::Ref<Engine::SceneObject> plusTemplate;
    Engine::Ref<Engine::Text> description;
    int oneRowItemsCount = 5, twoRowsItemsCount = 4; // in the first row
    int twoRowsRequiredItemsCount = 6;
    int currentInRowItemsCount = 5, itemsCount = 0;
};

} // namespace Dodi
