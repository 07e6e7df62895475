/*
 * Pays a reward for the first visit to each social page in the config. Buttons on the settings
 * screen start the path: Announce asks the player, Visit opens the address, and Pay gives the
 * reward after the thank-you window, with a detour through ShowNoInternetWindow when the network
 * is missing. The save holds the visited networks and the state of the feature, and RefreshButtons
 * rebuilds the whole row from them after each payment or change of country. The callbacks keep
 * references to pages inside config.SocialMedias, so that vector must not change while a button or
 * window is in use.
 */
#include "features/socialmedia/SocialMedia.h"

#include "app/analytics/Analytics.h"
#include "app/economy/RewardEnroller.h"
#include "app/network/GeoManager.h"
#include "app/network/InternetManager.h"
#include "app/storage/StorageManager.h"
#include "base/Find.h"
#include "engine/app/Device.h"
#include "engine/content/Content.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "meta/screens/NoticeWindow.h"
#include "meta/screens/SettingsScreen.h"
#include "sdk/log/CustomDebug.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/RewardsWindow.h"

#include <algorithm>

namespace Dodi {

using enum SocialMediaEventState;
using Engine::App;

void SocialMediaFeatureRemoteConfig::SocialMediaData::Describe(Base::Fields& f) {
    FIELDS(f, Type, Url, ActionLocale, DescriptionLocale, RewardInfo);
}

void SocialMediaViewConfig::MediaViewData::Describe(Base::Fields& f) {
    FIELDS(f, MediaType, SettingsButtonIcon, AnnouncePhoneIcon, AnnounceLikeIcon, NoInternetIcon);
}

// Loads the view config on each call and returns a copy of the entry, since `found` points into
// the loaded config. A network without an entry gives null pictures without a log; only a config
// that can't be loaded is reported.
SocialMediaViewConfig::MediaViewData SocialMediaFeatureRemoteConfig::PicturesOf(SocialMediaType type) const {
    const auto view = App().content.Load<SocialMediaViewConfig>(ViewConfig.Address());
    if (!view) CustomDebug::LogError("[SocialMedia Feature] there is nothing at '" + ViewConfig.Address() + "'");
    const auto* found =
        view ? Base::FindBy(view->ViewData, type, &SocialMediaViewConfig::MediaViewData::MediaType) : nullptr;
    return found ? *found : SocialMediaViewConfig::MediaViewData();
}

void SocialMediaFeatureRemoteConfig::Describe(Base::Fields& f) {
    ControllerConfig::Describe(f);
    DescribeAtlases(f);
    REMOTE_FIELDS(f, SocialMedias, FacebookIgnoreCountryCodes, ViewConfig);
}

void SocialMediaButton::RefreshView(std::shared_ptr<Engine::Sprite> sprite, const std::vector<RewardInfo>& rewards) {
    click = button->Clicked.Subscribe([this] { Clicked.Raise(); });
    // A single reward must produce a view, otherwise the button is left without its icon. An empty
    // list is fine and shows just the icon, while several rewards are logged and none of them is
    // shown.
    if (rewards.size() == 1 && ShowRewards(*rewardViewSlot, "ui/Reward", rewards).empty())
        return CustomDebug::LogError("[SocialMedia Feature] Can not create reward item for " + rewards[0].Type + " " +
                                     rewards[0].Subtype);
    if (rewards.size() > 1) CustomDebug::LogError("[SocialMedia Feature] multiple rewards are not supported");
    icon->SetSprite(std::move(sprite));
}

bool SocialMediaFeatureController::IsNeedToBeActive() const {
    // An event in progress continues even when MayRun turns false; that check only decides about a
    // new start. Completed is final until the cheat resets it.
    return IsEnabled() && save.State != Completed && (save.State == InProgress || MayRun());
}

void SocialMediaFeatureController::Begin() {
    save.State = InProgress;
    MarkForSaving();
    CustomDebug::Log("[SOCIAL_MEDIA] country code: '" + game.geo.CachedCountryCode() + "'");
    countryChanges = game.geo.OnCountryCodeChanged.Subscribe([this](const std::string&) { RefreshButtons(); });
}

std::vector<DeveloperCommand> SocialMediaFeatureController::DeveloperCommands() {
    return {{"Not visited yet", [this] { Cheat_ResetState(); }}};
}

void SocialMediaFeatureController::Cheat_ResetState() {
    // Both parts must go before the restart: a state of Completed would fail IsNeedToBeActive, and
    // remembered visits would keep IsOffered false for their pages.
    save.State = SocialMediaEventState::None;
    save.VisitedMedias.clear();
    MarkForSaving();
    ForceStart();
}

void SocialMediaFeatureController::End() {
    // Unsubscribes first, so that a change of country can't bring the buttons back after the end.
    countryChanges = {};
    RemoveButtons();
}

void SocialMediaFeatureController::RemoveButtons() {
    clicks.Clear();
    if (buttons) buttons->Destroy();
}

bool SocialMediaFeatureController::IsVisited(const Page& page) const {
    return std::ranges::find(save.VisitedMedias, page.Type) != save.VisitedMedias.end();
}

bool SocialMediaFeatureController::IsOffered(const Page& page) const {
    // Despite its name, the list closes the pages of every network, not only Facebook's. In a
    // listed country no page is offered, so the whole row disappears.
    const auto& closedCountries = config.FacebookIgnoreCountryCodes;
    return !IsVisited(page) &&
           std::ranges::find(closedCountries, game.geo.CachedCountryCode()) == closedCountries.end();
}

void SocialMediaFeatureController::RefreshButtons() {
    // The old row goes before the checks, so an early return leaves no outdated buttons behind,
    // for example after the last page has been visited.
    RemoveButtons();
    auto* settings = game.ui.Tabs->Find<SettingsScreen>("SettingsScreen");
    const auto row = App().content.Load<Engine::SceneObject>("features/socialmedia/Buttons");
    const auto sample = App().content.Load<SocialMediaButton>("features/socialmedia/Button");
    const bool hasPages = std::ranges::any_of(config.SocialMedias, [this](auto& page) { return IsOffered(page); });
    if (!settings || !row || !sample || !hasPages) return;
    buttons = &Engine::Copy(*row, &settings->Panel());
    for (const Page& page : config.SocialMedias) {
        if (!IsOffered(page)) continue;
        auto& button = Engine::Copy(*sample, buttons.Get());
        button.RefreshView(config.PicturesOf(page.Type).SettingsButtonIcon, page.RewardInfo);
        // `page` is an element of the config and not a copy, so the reference outlives this loop.
        // The connection goes into `clicks`, which RemoveButtons clears before it destroys the
        // row.
        clicks += button.Clicked.Subscribe([this, &page] {
            game.analytics.SendEvent("soc_nets_settings_click",
                                     Engine::Json::Object({{"social_type", Base::NameOf(page.Type)}}));
            Announce(page);
        });
    }
}

void SocialMediaFeatureController::Announce(const Page& page) {
    const auto pictures = config.PicturesOf(page.Type);
    const bool isSupported = page.RewardInfo.size() < 2;
    if (!isSupported) CustomDebug::LogError("[SocialMedia Feature] multiple rewards are not supported");
    const auto answer = [this, &page](bool wantsToGo) {
        if (!wantsToGo) return;
        // The network is checked after the answer, because it may have changed while the window
        // was open. A refusal changes nothing, and the button stays for another try.
        if (game.internet.IsInternetAvailable())
            Visit(page);
        else
            ShowNoInternetWindow(page);
    };
    NoticeWindow::Open(game.ui, "SocialMediaAnnounceWindow",
                       {.text = Engine::Translate(page.DescriptionLocale),
                        .rewards = isSupported ? page.RewardInfo : std::vector<RewardInfo>(),
                        .answer = answer,
                        .button = Engine::Translate(page.ActionLocale),
                        .picture = pictures.AnnouncePhoneIcon,
                        .buttonPicture = pictures.AnnounceLikeIcon});
}

/// Tells the player that there is no network. If they don't try again, all windows close.
void SocialMediaFeatureController::ShowNoInternetWindow(const Page& page) {
    NoticeWindow::Open(game.ui, "SocialMediaNoInternetWindow",
                       {.answer =
                            [this, &page](bool triesAgain) {
                                // Goes back to the announcement and not straight to the page, so
                                // the network is checked again after the next answer.
                                if (triesAgain) return Announce(page);
                                game.ui.Windows->HideAll();
                            },
                        .picture = config.PicturesOf(page.Type).NoInternetIcon});
}

/// Opens the page. The reward is paid when the player has closed its window; until then the button stays.
void SocialMediaFeatureController::Visit(const Page& page) {
    // Checks the offer again, because the country or the visits may have changed since the button
    // was made. If the address can't be opened, there is neither a report nor a reward.
    if (!IsOffered(page) || !App().device.OpenAddress(page.Url)) return;
    game.analytics.SendEvent("soc_nets_acc_click", Engine::Json::Object({{"social_type", Base::NameOf(page.Type)}}));
    // At most one reward is paid: three in the config give the first, none gives an empty list.
    // The min matters because first(1) on an empty span is undefined behaviour.
    const auto first = std::span(page.RewardInfo).first(std::min<std::size_t>(page.RewardInfo.size(), 1));
    const std::vector<RewardInfo> reward(first.begin(), first.end());
    game.ui.Tabs->ShowTab("MetaScreen"); // the rewards fly to the home screen
    RewardsWindow::Open(
        game,
        {.titleTerm = "social.thanks", .rewards = reward, .isPaidLater = true, .window = "SocialMediaRewardWindow"},
        [this, &page, reward] { Pay(page, reward); });
}

void SocialMediaFeatureController::Pay(const Page& page, const std::vector<RewardInfo>& reward) {
    // Keeps a page from being paid twice if it was opened again before its first reward window
    // closed. The country is deliberately not checked here: a page already opened is still paid.
    if (IsVisited(page)) return;
    game.rewards.ApplyRewards(reward, "social");
    save.VisitedMedias.push_back(page.Type);
    // Counts only visits to networks that the config still has. With Facebook and Instagram
    // visited but only Instagram configured, the count is 1 of 1 and the event completes; an old
    // visit can't stand in for a new page.
    const auto visitedCount = std::ranges::count_if(
        save.VisitedMedias, [this](auto type) { return Base::FindBy(config.SocialMedias, type, &Page::Type); });
    // A page that the config has twice by mistake keeps the feature active.
    if (visitedCount == std::ssize(config.SocialMedias)) save.State = Completed;
    MarkForSaving();
    RefreshButtons();
}

} // namespace Dodi
