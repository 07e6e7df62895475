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

/// Panel that grows when it is shown, and disappears with the next touch.
class StaticTooltip : public Engine::Component {
public:
    void Show(bool immediately = false);
    void Hide(bool immediately = false);
    bool Visible() const { return isVisible; }

    /// While this is on, touches don't hide the tooltip.
    void SetControlledByOtherProcess(bool value) { isControlledByOtherProcess = value; }

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Update() override;

    Engine::Ref<Engine::RectTransform> container;
    Base::Vector3 shownScale;
    bool isControlledByOtherProcess = false;

private:
    /// Returns the object that grows.
    virtual Engine::SceneObject& AnimatedObject() const;
    void AnimateTo(float alpha, Base::Vector3 scale);

    Engine::Ref<Engine::CanvasGroup> canvasGroup;
    float showDuration = 0.3f; // seconds

    bool isVisible = false;
    double shownAt = 0; // by Clock::SteadyNow()
    Engine::Sequence sequence;
};

/// Side of its target on which a tooltip stands.
enum class TooltipAlign { Down, Up, Left, Right };
ENUM_NAMES(TooltipAlign, Down, Up, Left, Right);

/// Explains something on the screen, with an arrow to it. The tooltip stays inside the screen, or inside `limitRect`:
/// it slides along the edges, and changes the side of its target if there is no room.
class Tooltip : public StaticTooltip {
public:
    /// `targetPosition` is a point in the world. Without one, the last target counts, and at first the tooltip's own
    /// place.
    void ShowTooltip(std::optional<Base::Vector3> targetPosition = {}, TooltipAlign preferredAlign = TooltipAlign::Down,
                     float offset = 100, bool immediately = false);

    /// Shows the tooltip at an object: on the usual side, or in a list below the object, and above it if it is far
    /// down.
    void ShowAt(const Engine::SceneObject& target);
    Engine::RectTransform& ContentRect() const { return *container; }
    float Height() const;
    /// Returns Up for a target in the lower part of a list, and Down for others.
    TooltipAlign DetectVerticalAlign(Base::Vector3 targetPosition, const Engine::RectTransform& viewPort);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    /// The whole tooltip grows, so that the panel comes out of its target.
    Engine::SceneObject& AnimatedObject() const override { return Object(); }
    void LayOut();
    void Place(Base::Vector3 target, TooltipAlign align, float offset);
    void PlaceArrow(TooltipAlign align);

    Engine::Ref<Engine::RectTransform> limitRect, arrow;
    Engine::Ref<Engine::SceneObject> arrowUp, arrowDown;
    std::string showSound;
    bool hideOnWindowOpen = true;
    bool keepInitialScale = false;                // shown in the scale of its template, and not in 1
    bool setInitialScaleAlways = false;           // the tooltip has its full scale while it is placed, too
    TooltipAlign usualAlign = TooltipAlign::Down; // for ShowAt(), outside of lists
    float usualOffset = 100;                      // distance for ShowAt(); grows with the scale of the target

    std::optional<Base::Vector3> lastTarget;
    Base::Connections windowEvents;
};

class TextTooltip final : public Tooltip {
public:
    static constexpr double UntilTouched = std::numeric_limits<double>::infinity();
    /// Shows a text at `target` for so many seconds, or until the next touch.
    static void ShowFor(double seconds, Engine::SceneObject& target, std::string text, TooltipAlign align);

    void SetContent(std::string text);

    void Describe(Base::Fields& f) override;

protected:
    void Update() override;

private:
    Engine::Ref<Engine::Text> textContent;
    bool isForOnce = false; // destroyed after it was hidden
};

/// Shows a text at an object for a moment.
class MomentaryTooltip final : public Engine::Component {
public:
    /// Shows the text with this number, from 1 on. Does nothing if there is none.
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

/// Lists rewards in one or two rows, with plus signs between them. It may have a text, too.
class RewardListTooltip final : public Tooltip {
public:
    void ClearRewards();
    /// An empty text hides the description.
    void SetText(const std::string& text) const;
    /// Must be called before the rewards are added: their number decides how many rows there are.
    void SetItemsCapacity(int count);
    /// Adds a copy of a template behind the others.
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
