/*
 * Registers the classes of the user interface with the content system: components go to
 * content.components and configs to content.configs. The function is one list without conditions,
 * and its calls pass classes, not objects. Two groups are handed on to helpers,
 * AddTweenerAnimationBehaviours() and Shop::Register(). Components are otherwise passed as
 * template arguments, except for one class that is bound to names given as text.
 */
#include "ui/RegisterUi.h"

#include "engine/content/Content.h"
#include "match3/screen/goals/SkeletonCharacterAnimator.h"
#include "match3/screen/guide/FadePresenter.h"
#include "match3/screen/guide/TutorialArrow.h"
#include "match3/screen/guide/TutorialBubble.h"
#include "match3/screen/guide/TutorialHand.h"
#include "match3/screen/windows/TextSubstrateSizeFilter.h"
#include "ui/frames/AmbientSound.h"
#include "ui/frames/FrameRoots.h"
#include "ui/rewards/MultiplyBonusTooltip.h"
#include "ui/rewards/RewardPlacements.h"
#include "ui/rewards/RewardVariants.h"
#include "ui/rewards/RewardViewConfig.h"
#include "ui/rewards/RewardsWindow.h"
#include "ui/rewards/SkeletalChestRewardItemControl.h"
#include "ui/rewards/UnlockBoosterRewardWindow.h"
#include "ui/shop/AdsChestPopup.h"
#include "ui/shop/BankRoulette.h"
#include "ui/shop/BankScreen.h"
#include "ui/shop/PriceButton.h"
#include "ui/shop/PurchaseActivity.h"
#include "ui/shop/SingleOfferSkins.h"
#include "ui/shop/SingleOfferViews.h"
#include "ui/transitions/PrefabTransitionSettings.h"
#include "ui/transitions/TransitionProgressBar.h"
#include "ui/tutorials/Tips.h"
#include "ui/tutorials/TutorialWindow.h"
#include "ui/widgets/AdaptiveVisibility.h"
#include "ui/widgets/AnimationBehaviours.h"
#include "ui/widgets/Appearing.h"
#include "ui/widgets/Buttons.h"
#include "ui/widgets/EndlessLists.h"
#include "ui/widgets/Layouts.h"
#include "ui/widgets/LiveText.h"
#include "ui/widgets/MetaScreenTextControl.h"
#include "ui/widgets/ScrollFocus.h"
#include "ui/widgets/Skins.h"
#include "ui/widgets/TextShapes.h"
#include "ui/widgets/Tooltips.h"
#include "ui/widgets/UiAdaptivePerfomanceHandler.h"
#include "ui/widgets/VibrationSequence.h"
#include "ui/widgets/WideScreens.h"
#include "ui/widgets/Widgets.h"
#include "ui/windows/LoadProgressWindow.h"
#include "ui/windows/MessageWindow.h"
#include "widgets/ScreenTitle.h"

namespace Dodi {

void RegisterUi(Engine::Content& content) {
    // This helper gets the component table alone, so configs cannot be registered through its
    // argument.
    AddTweenerAnimationBehaviours(content.components);
    content.components.Add<UI_TweenController, SimpleWindowAnimation, SimpleAppearAnimation>();
    content.components.Add<ObjectCurveTransformAnimation, ButtonPlaySound, PressButtonAnimation, PressArea, UnlockIcon,
                           SkinConfigChanger, WideScreenPlace, WideScreenZoom>();
    content.components.Add<FlowLayoutGroupUI, CurvePositionPlace>();
    content.components.Add<InfinityScroll, InfiniteScroll, DragInputEventsRouter, ListFade>();
    content.components.Add<CircleCurvedText, WarpText, TextAutoSizeClamper, TextSizer>();
    content.components.Add<LiveText, StaticTooltip, Tooltip, TextTooltip, RewardListTooltip, MultiplyBonusTooltip,
                           RewardViewVariantsSelector, SkeletalChestRewardItemControl>();
    // Both names lead to the same class, MomentaryTooltip. It is registered by name here because a
    // template argument carries no name that differs from the class, so a further alias belongs in
    // this list.
    for (const char* name : {"PvpMetaWidgetTooltip", "SpTooltipController"})
        content.components.Add(name, Engine::ClassOf<MomentaryTooltip>());
    content.components.Add<SwitchToggle, VariantsSelector, TabRow, PaddingProgressBar, CirclePaddingProgressBar,
                           GUITransitionProgressBar, HiddableScrollItem, AdaptiveVisibilityScroller>();
    // BlockInputWindow adds nothing to BaseFrame but a null answer to the back button, and it
    // takes its described fields from BaseFrame.
    content.components.Add<BlockInputWindow, MessageWindow, LoadProgressWindow, RewardView, MetaScreenTextControl,
                           UiAdaptivePerfomanceHandler>();
    content.components.Add<BankScreen, BankRoulette, RouletteWindow, RoulettePinControl, BankItemControl,
                           HardCurrencyBankItemIconSelector, PurchaseActivityScreen, RewardsWindow,
                           UnlockBoosterRewardWindow, RewardTarget, SingleOfferItem, SingleOfferWindow, AdsChestPopup,
                           AdsChestView, ButtonWaiter, PriceButton, AdsChestInfoWindow, RewardItemPlacementProvider>();
    // Unlike the helper at the top, this one receives the whole content, so it can reach the
    // configs as well as the components.
    Shop::Register(content);
    // AmbientSound works only on a frame's object or below it, because BaseFrame::SetShown()
    // searches there for its handlers.
    content.components.Add<TutorialWindow, TutorialWindowContent, SkipButton, Tips, AmbientSound, VibrationSequence>();
    // UIFrameRoot reports to a UIFrameRootsListener above it, so the two are needed together
    // wherever a camera should follow the canvases.
    content.components.Add<UIFrameRoot, UIFrameRootsListener, CanvasContentChecker, TutorialHidder>();
    // These classes live outside Dodi, so they are written with their full namespace.
    content.components.Add<Puzzle::Match3::FadePresenter, Puzzle::Match3::TutorialArrow, Puzzle::Match3::TutorialBubble,
                           Puzzle::Match3::TextSubstrateSizeFilter, Puzzle::Match3::TutorialHand,
                           Puzzle::Match3::SkeletonCharacterAnimator>();
    // Configs have a table of their own. Each Add() returns something that takes the next one, so
    // the whole chain is a single statement.
    content.configs.Add<MessageConfig>()
        .Add<RewardIconsConfig>()
        .Add<RewardViewConfig>()
        .Add<SingleOfferUiSkinsConfig>()
        .Add<PrefabTransitionSettings>();
}

} // namespace Dodi
