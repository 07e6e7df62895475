/*
 * Shows the interface of the tournament: the clock with its offer of more time, the row of stages,
 * the screens between two vases and the gallery. The screens mostly pass clicks on as signals and
 * show what they are told. SetStages() records which stages are locked or just opening, and the
 * captions and icons are derived from that, so it has to run before ShowCurrentStage() can select
 * a stage. Locks open after a delay, and the delayed calls check whether they still apply.
 */
#include "minigames/pottery/tournament/LikesTournamentMainScreen.h"

#include "base/Text.h"
#include "engine/drawing/Texture.h"
#include "engine/motion/Animations.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/time/Routine.h"
#include "minigames/framework/CraftController.h"
#include "ui/widgets/Appearing.h"
#include "ui/widgets/TimeStringBuilder.h"

#include <algorithm>

namespace QuonMinigames::PotterPvP {

// --- the clock

void SculptingScreen::Describe(Base::Fields& f) {
    FIELDS(f, timerGroup, timerText, buyGroup, buyText, buyButton, shade);
}

void SculptingScreen::Created() {
    if (shade) shade->SetAlpha(0);
    connections += buyButton->Clicked.Subscribe([this] {
        if (buyGroup->IsShown()) OnBuyClicked.Raise(); // not while the button disappears
    });
    Hide();
}

// Rounds up, so 59.2 seconds show as a full minute and zero appears only when the time is really
// over.
void SculptingScreen::SetTimer(float timeLeft) {
    timerText->SetText(
        Dodi::GetTimeString(Base::TimeSpan::FromSeconds(std::ceil(timeLeft)), {.forceShowMinutes = true}));
    SetFade(false);
    timerGroup->Show();
    buyGroup->Hide();
}

void SculptingScreen::ShowOffer(int price) {
    SetPrice(price);
    timerGroup->Hide();
    buyGroup->Show();
    SetFade(true);
}

void SculptingScreen::SetFade(bool value) {
    // Repeated calls with the same value end here, so the timer can be updated often without
    // restarting the fade.
    if (!shade || std::exchange(isShaded, value) == value) return;
    constexpr float dark = 0.45f, seconds = 0.3f;
    // An older fade-out that went on would disable the shade at its end, although the new fade
    // wants it dark.
    fading.Kill();
    shade->SetEnabled(true);
    fading = Engine::Animate(*shade, &Engine::Image::Alpha, &Engine::Image::SetAlpha, value ? dark : 0, seconds);
    fading.OnComplete([this, value] { shade->SetEnabled(value); });
}

void SculptingScreen::Hide() {
    SetFade(false);
    timerGroup->Hide();
    buyGroup->Hide();
}

// --- the stages

void LikesTournamentMainScreen::Describe(Base::Fields& f) {
    FIELDS(f, stageRow, unlockInfo, unlockText, SculptingScreen, iconInfos, activeBackLeft, activeBackMiddle,
           activeBackRight, usualBack, unlockTime);
    FIELDS(f, mainBack, vaseParent, mainParent, mainBuyParents, startVotingParent, galleryParent, energyButton,
           coinsButton, startVaseButton, startVotingButton, nextButton, previousButton, galleryButtons, energyCountText,
           coinsCountText, prizeCountText, hardCurrencyStatisticsContainer, vasesImages, vasesShadowsImages,
           galleryScroll, galleryItemPrefab);
}

void LikesTournamentMainScreen::Created() {
    // The signal is captured by reference, so it has to live as long as the connections do.
    const auto forward = [this](const Engine::Ref<Engine::Button>& button, Base::Signal<>& signal) {
        connections += button->Clicked.Subscribe([&signal] { signal.Raise(); });
    };
    forward(energyButton, EnergyPressed);
    forward(coinsButton, CoinsPressed);
    forward(startVaseButton, StartVasePressed);
    forward(startVotingButton, StartVotingPressed);
    forward(nextButton, NextPressed);
    forward(previousButton, PreviousPressed);
    // The ids in the row are names of StateType values, written by SetStages(), so they can be
    // turned back without a check.
    connections += stageRow->Clicked.Subscribe(
        [this](int index) { StageIconClicked.Raise(*Base::ValueOf<StateType>(stageRow->IdOf(index))); });
    unlockInfo->Hide();
    UpdateSwitching(false, false);
    for (auto& button : galleryButtons) connections += button->Clicked.Subscribe([this] { GalleryAction(); });
    ShowGallery(false);
    Dodi::FrameAnimationTweener::PlayAppearAnimation(*this);
}

// A count above 0 means locked. A stage that was locked in the last call and now has 0 goes into
// `openingStages`: after a count of 2 and then 0 it still looks locked, without a number, until
// OpenLocks() runs. A stage that was not locked before is open at once.
void LikesTournamentMainScreen::SetStages(const std::vector<PotterStageInfo>& stages) {
    struct Icon {
        std::string id;
        std::shared_ptr<Engine::Sprite> icon;
    };
    std::vector<Icon> icons;
    // The locked stages are emptied and collected anew, while the opening ones are only copied,
    // since their delay may still be running.
    const std::map<std::string, int> previouslyLocked = std::exchange(lockedStages, {});
    const std::set<std::string> previouslyOpening = openingStages;
    for (const auto& [stage, count] : stages) {
        icons.push_back({Base::NameOf(stage), iconInfos[stage].stageActiveSprite});
        const std::string& id = icons.back().id;
        if (count > 0)
            lockedStages[id] = count;
        else if (previouslyLocked.contains(id))
            openingStages.insert(id);
    }
    // Set before the row is filled or refreshed below, because the captions come from this
    // function. It reads the members when it is called, so later changes need only a refresh.
    stageRow->CaptionOf = [this](const std::string& id) -> ContentButton::Caption {
        const auto found = lockedStages.find(id);
        if (found != lockedStages.end()) return {ContentButton::Terms::Locked, std::to_string(found->second)};
        return {openingStages.contains(id) ? ContentButton::Terms::Locked : ContentButton::Terms::Open};
    };
    // Compares ids and their order. If both are the same, the buttons stay and only their captions
    // change.
    bool isSame = icons.size() == stageRow->Count();
    for (std::size_t i = 0; isSame && i < icons.size(); ++i)
        isSame = stageRow->IdOf(static_cast<int>(i)) == icons[i].id;
    if (isSame)
        stageRow->RefreshCaptions();
    else
        stageRow->SetContent(icons);
    constexpr float openingDelay = 2;
    // Without a newly opening stage, no further delay is started; one from an earlier call goes
    // on.
    if (openingStages == previouslyOpening) return;
    // Plays the clip just for stages that were not opening before, so a running one does not start
    // over.
    for (const std::string& id : openingStages)
        if (auto* player = previouslyOpening.contains(id) ? nullptr : LockOf(id).Get<Engine::ClipPlayer>())
            player->Play("Unlock");
    Engine::CallAfter(openingDelay, *this, [this] { OpenLocks(); });
}

// The stage has to be in the row: a negative index would turn into a huge one in the cast.
Engine::SceneObject& LikesTournamentMainScreen::LockOf(const std::string& stage) const {
    return *stageRow->Button(std::size_t(stageRow->IndexOf(stage))).Object().Get<ContentButton>()->Lock();
}

void LikesTournamentMainScreen::OpenLocks() {
    // The set is emptied before the refresh, since CaptionOf shows its stages as locked.
    const std::set<std::string> opened = std::exchange(openingStages, {});
    stageRow->RefreshCaptions();
    for (const std::string& id : opened) {
        const int index = stageRow->IndexOf(id);
        // The row may have got other stages during the delay.
        if (index < 0) continue;
        RewindClip(LockOf(id));
        Engine::Pulse(stageRow->Button(std::size_t(index)).Object());
    }
}

void LikesTournamentMainScreen::ShowCurrentStage(StateType stage) {
    const int currentIndex = stageRow->IndexOf(Base::NameOf(stage)),
              lastIndex = static_cast<int>(stageRow->Count()) - 1;
    stageRow->SetSelection(currentIndex);
    stageRow->Object().Get<HidingPart>()->SetShown(currentIndex >= 0); // hidden in the kiln and in the finale
    for (int i = 0; i <= lastIndex; ++i) {
        const std::string& id = stageRow->IdOf(i);
        const IconInfo& info = iconInfos[*Base::ValueOf<StateType>(id)];
        // The current stage looks active even if it is listed as locked.
        const auto& sprite = i == currentIndex           ? info.stageActiveSprite
                             : lockedStages.contains(id) ? info.stageLockedSprite
                                                         : info.stageInactiveSprite;
        // The last position is tested first, so a single stage gets the right-hand background.
        // With three stages, the order is left, middle, right.
        const auto& active = i == lastIndex ? activeBackRight : i == 0 ? activeBackLeft : activeBackMiddle;
        auto& button = stageRow->Button(std::size_t(i)).Object();
        // A missing locked or inactive sprite is replaced by the active one; without that, the
        // icon stays as it is.
        if (sprite || info.stageActiveSprite)
            button.Get<ContentButton>()->icon->SetSprite(sprite ? sprite : info.stageActiveSprite);
        button.Get<Engine::Image>()->SetSprite(i == currentIndex && active ? active : usualBack);
    }
}

void LikesTournamentMainScreen::ShowUnlockInfo(int count) {
    unlockText->SetText(Base::Format(Engine::Translate("pottery_stage_locked"), count));
    unlockInfo->Show();
    // Each display has its own number. If a second one appears during the first delay, the first
    // timer finds 2 instead of 1 and leaves the text alone, so the second one gets its full time.
    Engine::CallAfter(unlockTime, *this, [this, number = ++unlockInfosShown] {
        if (number == unlockInfosShown) unlockInfo->Hide();
    });
}

// --- between two vases

void LikesTournamentMainScreen::UpdatePhases(bool isStart, bool isMain, bool isVoting, bool isRewarding) {
    // The flags are independent of each other. With all of them false, only the main background
    // remains, which GalleryAction() uses while the gallery is open.
    vaseParent->SetActive(isStart || isRewarding);
    hardCurrencyStatisticsContainer->Object().SetActive(isStart || isRewarding);
    mainParent->SetActive(isMain);
    UpdateMainBuyPhase(isMain);
    startVotingParent->SetActive(isVoting);
    mainBack->SetActive(!isMain);
}

void LikesTournamentMainScreen::UpdateMainBuyPhase(bool isEnabled) {
    for (auto& part : mainBuyParents) part->SetActive(isEnabled);
}

void LikesTournamentMainScreen::UpdateSwitching(bool isNextAvailable, bool isPreviousAvailable) {
    nextButton->Object().SetActive(isNextAvailable);
    previousButton->Object().SetActive(isPreviousAvailable);
}

void LikesTournamentMainScreen::UpdateVaseImages(const Picture& vaseImage, Base::Vector2 vaseSize,
                                                 const Picture& vaseShadowImage, Base::Vector2 vaseShadowSize,
                                                 Base::Vector2 positionShift, float multiplier) {
    for (std::size_t i = 0; i < vasesImages.size(); ++i) {
        vasesImages[i]->SetTexture(vaseImage);
        vasesImages[i]->Rectangle().SetSize(vaseSize);
        // There may be fewer shadows than images; the rest go without one.
        if (i >= vasesShadowsImages.size()) continue;
        vasesShadowsImages[i]->SetTexture(vaseShadowImage);
        Engine::RectTransform& shadow = vasesShadowsImages[i]->Rectangle();
        shadow.SetSize(vaseShadowSize * multiplier);
        // The shadow's place is mirrored in x: an image at (10, 5) with a shift of (2, -1) and a
        // multiplier of 2 gives (14, 3), so the shadow goes to (-14, 3).
        const Base::Vector2 position = vasesImages[i]->Rectangle().AnchoredPosition() + positionShift * multiplier;
        shadow.SetAnchoredPosition({-position.x, position.y});
    }
}

void LikesTournamentMainScreen::ShowGallery(bool value) {
    isGalleryActive = value;
    galleryParent->SetActive(value);
    // The label is also searched on inactive objects, because a button may be hidden when its text
    // changes.
    for (auto& button : galleryButtons)
        button->Object()
            .GetBelow<Engine::Text>(Engine::Inactive::Too)
            ->SetText(Engine::Translate(value ? "pottery_gallery_back" : "pottery_gallery"));
}

void LikesTournamentMainScreen::GalleryAction() {
    ShowGallery(!isGalleryActive);
    // The flag has already been flipped here. Opening hides all phases, and closing leads back to
    // the start phase, whichever phase was shown before.
    UpdatePhases(!isGalleryActive, false, false, false);
    if (isGalleryActive) GalleryPressed.Raise();
}

void LikesTournamentMainScreen::UpdateGallery(
    const std::vector<std::string>& likesTournamentResults,
    const std::function<std::pair<Picture, Picture>(const std::string& id)>& gallerySpritesCallback) {
    // Items whose id is still in the results are kept, so their pictures are not requested again.
    // For the others, the object is destroyed before its entry goes, as the entry holds the
    // reference to it.
    std::erase_if(galleryItems, [&](auto& entry) {
        const bool isGone = std::ranges::find(likesTournamentResults, entry.first) == likesTournamentResults.end();
        if (isGone) entry.second->Object().Destroy();
        return isGone;
    });
    for (const std::string& id : likesTournamentResults) {
        // This also skips an id that appears twice in the results.
        if (galleryItems.contains(id)) continue;
        auto [vase, shadow] = gallerySpritesCallback(id);
        // Without both pictures no entry is made, so the next update asks for them again.
        if (!vase || !shadow) continue;
        auto& item = Engine::Copy(*galleryItemPrefab, &galleryScroll->Content()->Object());
        item.Init(std::move(vase), std::move(shadow));
        galleryItems[id] = &item;
    }
}

void LikesTournamentMainScreenGalleryItem::Init(std::shared_ptr<Engine::Texture> mainTexture,
                                                std::shared_ptr<Engine::Texture> shadowTexture) {
    const auto show = [](Engine::TextureImage& image, std::shared_ptr<Engine::Texture> texture, float scale) {
        // The size has to be read before the texture is moved away. A vase texture 512 wide and a
        // shadow texture 256 wide both become 128 wide.
        image.Rectangle().SetSize(Base::Vector2(float(texture->width), float(texture->height)) * scale);
        image.SetTexture(std::move(texture));
    };
    constexpr float vaseScale = 0.25f, shadowScale = 0.5f; // the shadow's texture is smaller
    show(*mainImage, std::move(mainTexture), vaseScale);
    show(*shadowImage, std::move(shadowTexture), shadowScale);
}

} // namespace QuonMinigames::PotterPvP
