/*
 * Shows and hides panels beside a target, and closes them on touch or when a window opens.
 * StaticTooltip holds the visible state and the one animation sequence, which is completed before
 * another starts. Tooltip adds the placement: ShowTooltip() hides the panel, lays it out, places
 * it and then shows it, because the place depends on the final size. The variants for texts and
 * rewards fill in the contents, which should happen before ShowTooltip() for the same reason.
 */
#include "ui/widgets/Tooltips.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/input/Input.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Ui.h"
#include "engine/ui/UiMoves.h"
#include "engine/window/Screen.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/ScrollFocus.h"
#include "ui/widgets/TextShapes.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Dodi {

using Base::Vector2;
using Base::Vector3;
using Engine::Along;
using Engine::App;
using Engine::Axis;
using Engine::RectTransform;
using Engine::SceneObject;

// --- StaticTooltip

namespace {
// Fraction of the usual scale at which a panel starts to grow and to which it shrinks.
constexpr float AlmostNothing = 0.01f;
}

SceneObject& StaticTooltip::AnimatedObject() const { return container->Object(); }

void StaticTooltip::Created() {
    // Remembered before any animation changes it, since Show() and Hide() compute their scales
    // from it.
    shownScale = AnimatedObject().LocalScale();
    container->Object().SetActive(false);
}

void StaticTooltip::Show(bool immediately) {
    // Comes before the test of isVisible: a hide still under way must first switch the container
    // off, or it would do so later, under the newly shown panel.
    sequence.CompleteAll();
    if (isVisible) return;
    isVisible = true;
    shownAt = App().clock.SteadyNow();
    container->Object().SetActive(true);
    canvasGroup->SetAlpha(0);
    AnimatedObject().SetLocalScale(shownScale * AlmostNothing);
    AnimateTo(1, shownScale);
    if (immediately) sequence.CompleteAll();
}

void StaticTooltip::Hide(bool immediately) {
    sequence.CompleteAll();
    if (!isVisible) return;
    isVisible = false;
    AnimateTo(0, shownScale * AlmostNothing);
    // The container stays active until the animation has ended. With `immediately`, completing the
    // sequence runs this step at once.
    sequence.Append([this] { container->Object().SetActive(false); });
    if (immediately) sequence.CompleteAll();
}

void StaticTooltip::AnimateTo(float alpha, Vector3 scale) {
    sequence = Engine::NewSequence();
    sequence.TieTo(Object());
    // Fading and scaling run together, both for showDuration.
    sequence.Append(FadeTo(*canvasGroup, alpha, showDuration)).Join(ScaleTo(AnimatedObject(), scale, showDuration));
}

void StaticTooltip::Update() {
    const Engine::Input& input = App().input;
    // Skips the moment of showing, so the press that opened the tooltip does not close it again.
    if (!isVisible || isControlledByOtherProcess || shownAt == App().clock.SteadyNow()) return;
    const auto& touches = input.Touches();
    const bool isMoving = !touches.empty() && touches.front().phase == Engine::TouchPhase::Moved;
    const float distance = (input.PointerPosition() - input.PressPosition()).Length();
    const bool isDrag = isMoving && distance > 0.1f * App().screen.DotsPerInch();
    // A drag over more than a tenth of an inch, such as 16 pixels at 160 dots per inch, hides the
    // panel in any case. A press or a smaller move does so only if the input does not rate it as
    // too quick after showing.
    if (isDrag || ((isMoving || input.WentDown()) && !input.IsTooQuickFor(shownAt))) Hide(true);
}

void StaticTooltip::Describe(Base::Fields& f) {
    f("container", container, {.child = "Content"})("canvasGroup", canvasGroup, {.child = "Content"});
    FIELDS(f, showDuration);
}

// --- Tooltip

void Tooltip::Created() {
    StaticTooltip::Created();
    if (!keepInitialScale) shownScale = {1, 1, 1};
}

float Tooltip::Height() const { return container->Height(); }

/// Gives the panel the size of its present contents.
void Tooltip::LayOut() {
    // Hide() has switched the container off, so it is made active before it is measured. The sizer
    // is refreshed by hand because its own update would come only later in the frame.
    container->Object().SetActive(true);
    if (auto* sizer = container->Object().Get<TextSizer>()) sizer->Refresh();
    Engine::Ui::LayOut(container->Object());
}

void Tooltip::ShowTooltip(std::optional<Vector3> targetPosition, TooltipAlign preferredAlign, float offset,
                          bool immediately) {
    // Without this, Show() would return early for a visible panel and the new place would get no
    // animation.
    Hide(true);
    // Without a target, the first call uses the tooltip's own position and later calls use the
    // last target again.
    if (!lastTarget) lastTarget = Object().Position();
    if (targetPosition) lastTarget = targetPosition;
    LayOut();
    if (setInitialScaleAlways) Object().SetLocalScale(shownScale);
    Place(*lastTarget, preferredAlign, offset);
    Show(immediately);

    UiManager* ui = UiManager::Instance();
    if (!ui) return;
    if (!immediately && !showSound.empty()) ui->SoundManager().Play(showSound);
    // Drops the subscriptions of the last showing, so that they do not pile up.
    windowEvents.Clear();
    if (!hideOnWindowOpen) return;
    const auto hide = [this](const std::string&) {
        if (!isControlledByOtherProcess) Hide(true);
    };
    windowEvents += ui->Windows->OnFrameShowed.Subscribe(hide);
    windowEvents += ui->Popups->OnFrameShowed.Subscribe(hide);
}

void Tooltip::Place(Vector3 target, TooltipAlign align, float offset) {
    const auto* canvas = Object().GetAbove<Engine::Canvas>();
    if (!canvas) return;
    const RectTransform& screen = *canvas->Outermost().Object().Rectangle();
    Object().SetPosition(target);

    // From here on, limits, target and margin are in the coordinates of the outermost canvas.
    const Base::Rect limits = limitRect ? TransformBoundsTo(*limitRect, screen) : screen.OwnRect();
    // About 3 percent of the width, in whole steps of 3: a width of 1080 gives 30.
    const float margin = std::floor(screen.Width() / 100) * 3;
    const Vector2 low = limits.Min() + Vector2(margin, margin), high = limits.Max() - Vector2(margin, margin);
    const Vector2 point = screen.Object().WorldToLocal(target).XY(), size = container->Size();
    const bool isVertical = align == TooltipAlign::Down || align == TooltipAlign::Up;
    const Axis along = isVertical ? Axis::Vertical : Axis::Horizontal;
    const Axis across = isVertical ? Axis::Horizontal : Axis::Vertical;

    bool isBefore = align == TooltipAlign::Down || align == TooltipAlign::Left; // below or to the left of the target
    const float length = Along(along, size) + offset, targetAlong = Along(along, point);
    const bool lacksRoom =
        isBefore ? targetAlong - length < Along(along, low) : targetAlong + length > Along(along, high);
    // Goes to the other side if the panel would cross the limit. With a target at 500, a height of
    // 200 and an offset of 20, a panel above would reach 720; if the limit is 700, it goes below.
    if (lacksRoom) isBefore = !isBefore;

    // The pivot stays beside the target, whichever way the panel slides.
    const float halfSize = std::max(Along(across, size) / 2, 1.0f), targetAcross = Along(across, point);
    const float minCenter = Along(across, low) + halfSize, maxCenter = Along(across, high) - halfSize;
    const float extraMargin = isVertical ? margin : 0; // keeps twice the distance from the sides of the screen
    // The centre follows the target until the panel would pass a limit. For a panel 200 wide with
    // a lower limit of 30 and a margin of 30, minCenter is 130; a target at 100 then gives a
    // centre of 160.
    const float center = targetAcross <= minCenter   ? minCenter + extraMargin
                         : targetAcross >= maxCenter ? maxCenter - extraMargin
                                                     : targetAcross;
    Vector2 pivot, position;
    Along(along, pivot) = isBefore ? 1 : 0;
    // The part of the panel that lies on the target's line. In the same example it is 0.5 - 60 /
    // 200 = 0.2: the panel runs from 60 to 260, and 0.2 of it is at 100. The minimum for halfSize
    // keeps an empty panel from dividing by 0.
    Along(across, pivot) = 0.5f + (targetAcross - center) / (2 * halfSize);
    Along(along, position) = isBefore ? -offset : offset;
    container->SetPivot(pivot);
    container->SetAnchoredPosition(position);
    if (isVertical)
        PlaceArrow(isBefore ? TooltipAlign::Down : TooltipAlign::Up);
    else
        PlaceArrow(isBefore ? TooltipAlign::Left : TooltipAlign::Right);
}

// Needs the container's new pivot, so Place() calls it last.
void Tooltip::PlaceArrow(TooltipAlign align) {
    if (!arrow) return;
    const bool isUp = align == TooltipAlign::Up;
    arrowDown->SetActive(isUp);
    arrowUp->SetActive(!isUp);
    // One picture serves three sides: it stays upright for a panel below the target and makes a
    // quarter turn for one to the left or right.
    arrowUp->SetLocalEuler({0, 0, align == TooltipAlign::Left ? -90.0f : align == TooltipAlign::Right ? 90.0f : 0});
    arrow->SetAnchors(container->Pivot()); // on the target's line
    arrow->SetAnchoredPosition({});
}

void Tooltip::ShowAt(const Engine::SceneObject& target) {
    const auto* list = target.GetAbove<Engine::ScrollView>();
    const Vector3 position = target.Position();
    // Fits the offset to the size of the target: at twice the scale of the tooltip's parent, the
    // offset doubles.
    const float scale = target.Scale().y / Object().Parent()->Scale().y;
    // In a scrolling list the side depends on where the target is in the viewport; elsewhere it is
    // the usual one.
    ShowTooltip(position, list ? DetectVerticalAlign(position, list->Viewport()) : usualAlign, usualOffset * scale);
}

TooltipAlign Tooltip::DetectVerticalAlign(Vector3 targetPosition, const RectTransform& viewPort) {
    constexpr float UsualHeight = 200, Room = 20;
    LayOut();
    const float height = Height() > 0 ? Height() : UsualHeight;
    const float y = viewPort.Object().WorldToLocal(targetPosition).y;
    // Measures how far the target lies below the viewport's origin. A panel 200 high goes above
    // only if this is more than 320.
    return -y > 1.5f * height + Room ? TooltipAlign::Up : TooltipAlign::Down;
}

void Tooltip::Describe(Base::Fields& f) {
    StaticTooltip::Describe(f);
    FIELDS(f, limitRect);
    f("arrow", arrow, {.child = "Content/Arrow"})("arrowUp", arrowUp, {.child = "Content/Arrow/arrowUp"})(
        "arrowDown", arrowDown, {.child = "Content/Arrow/arrowDown"});
    FIELDS(f, showSound, hideOnWindowOpen, keepInitialScale, setInitialScaleAlways, usualAlign, usualOffset);
}

// --- TextTooltip

void TextTooltip::ShowFor(double seconds, Engine::SceneObject& target, std::string text, TooltipAlign align) {
    const auto original = Engine::App().content.Load<TextTooltip>("ui/Tooltip");
    if (!original) return;
    for (auto* earlier : target.GetAllBelow<TextTooltip>()) // the new text replaces earlier ones
        if (earlier->isForOnce) earlier->Hide();
    TextTooltip& tooltip = Engine::Copy(*original, &target);
    tooltip.SetContent(std::move(text));
    tooltip.ShowTooltip({}, align);
    tooltip.isForOnce = true;
    // From UntilTouched on there is no timer, and the tooltip waits for a touch or another reason
    // to hide.
    if (seconds < UntilTouched) Engine::CallAfter(static_cast<float>(seconds), tooltip, [&tooltip] { tooltip.Hide(); });
}

void TextTooltip::Update() {
    Tooltip::Update();
    // The flag is read only once the tooltip is hidden, and cleared at the same time, so the
    // object is scheduled for destruction once.
    if (!Visible() && std::exchange(isForOnce, false)) Object().DestroyAfter(0.5f); // after its animation
}

void TextTooltip::SetContent(std::string text) { textContent->SetText(std::move(text)); }

void MomentaryTooltip::Show(int number) {
    // Ends the pause of an earlier call, which carries this object as its tag; otherwise it would
    // hide the new text too soon.
    Engine::App().tweens.KillAll(Object());
    // Numbers count from 1: 3 takes textKeys[2]. Without a text for the number, nothing is shown.
    if (number < 1 || number > std::ssize(textKeys)) return;
    const std::string& term = textKeys[static_cast<std::size_t>(number - 1)];
    textTooltip->SetContent(Base::Format(Engine::Translate(term), number));
    textTooltip->ShowTooltip(target->Position(), align, 0);
    Engine::NewSequence()
        .AppendPause(visibleDelay)
        .Append([this] { textTooltip->Hide(); })
        .SetTag(Object())
        .TieTo(Object());
}

void TextTooltip::Describe(Base::Fields& f) {
    Tooltip::Describe(f);
    f("textContent", textContent, {.child = "Content/Text"});
}

// --- RewardListTooltip

void RewardListTooltip::ClearRewards() {
    for (const auto& row : {topParent, bottomParent})
        while (row->ChildCount() > 0) row->Child(row->ChildCount() - 1).DestroyNow();
    itemsCount = 0;
    SetText({});
}

void RewardListTooltip::SetText(const std::string& text) const {
    if (!description) return;
    description->SetText(text);
    // An empty text also switches its object off.
    description->Object().SetActive(!text.empty());
}

// Call this before adding items, because it decides how many go into the top row.
void RewardListTooltip::SetItemsCapacity(int count) {
    const bool hasTwoRows = count >= twoRowsRequiredItemsCount;
    currentInRowItemsCount = hasTwoRows ? twoRowsItemsCount : oneRowItemsCount;
    bottomParent->SetActive(hasTwoRows);
}

SceneObject& RewardListTooltip::CreateRewardItem(const SceneObject& view) {
    // With room for 3 in a row, items 1 to 3 go to the top and all later ones to the bottom. The
    // count is kept apart from ChildCount(), which includes the plus signs.
    SceneObject& row = itemsCount < currentInRowItemsCount ? *topParent : *bottomParent;
    ++itemsCount;
    // The first item of a row gets no plus before it.
    if (row.ChildCount() > 0 && plusTemplate) Engine::Copy(*plusTemplate, &row);
    return Engine::Copy(view, &row);
}

void RewardListTooltip::Describe(Base::Fields& f) {
    Tooltip::Describe(f);
    f("topParent", topParent, {.child = "Content/topParent"})("bottomParent", bottomParent,
                                                              {.child = "Content/bottomParent"});
    FIELDS(f, plusTemplate);
    f("description", description, {.child = "Content/Description"});
    FIELDS(f, oneRowItemsCount, twoRowsItemsCount, twoRowsRequiredItemsCount);
}

} // namespace Dodi
