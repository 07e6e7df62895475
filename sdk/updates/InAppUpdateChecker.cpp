/*
 * Compares the installed version with the one on the store's page, then lets the game go on or
 * shows a popup. InitializeService() passes its completion to CheckForUpdates(), which leads
 * through Compare() to GoOn() or ShowUpdatePopup(). The completion waits in `callback`, and GoOn()
 * alone calls it. A missing store host, no network or a page without a readable version all end in
 * GoOn(), so these do not hold up the start.
 */
#include "sdk/updates/InAppUpdateChecker.h"

#include "base/DateTime.h"
#include "base/Text.h"
#include "engine/app/Device.h"
#include "engine/time/Clock.h"
#include "sdk/abtests/IAbTestService.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/log/CustomDebug.h"
#include "sdk/native/FeskActivity.h"
#include "sdk/services/ServiceContainer.h"
#include "sdk/storage/CustomPrefs.h"
#include "sdk/values/Version.h"

#include <algorithm>
#include <cctype>

namespace Modules::General {
namespace {

constexpr const char* LastSoftUpdateDateKey = "lastSoftUpdateDate";
constexpr int SoftUpdateCooldown = 7; // days

std::string AppUpdateUrl() {
    const auto& settings = TargetSettings::Instance();
    return settings.storeHost + "/store/apps/details?id=" + settings.applicationIdentifier;
}

/// Finds the version on the store's page, where it is written as [[["1.23.4"]].
std::optional<std::vector<std::int32_t>> FindVersion(std::string_view page) {
    // `longest` is the longest text accepted after the opening: three parts of three digits and
    // the closing, 14 characters. It keeps the search for the closing from running far into the
    // page.
    constexpr std::string_view opening = "[[[\"", closing = "\"]]", longest = "123.123.123\"]]";
    const auto isPart = [](const std::string& part) {
        return !part.empty() && part.size() <= 3 &&
               std::ranges::all_of(part, [](unsigned char c) { return std::isdigit(c); });
    };
    // The page may use the same brackets for other data, so a candidate that fails moves the
    // search on by one character. The first text with three numeric parts wins: "1.23.4" passes,
    // "1.2" and "1.2.3456" do not.
    for (auto start = page.find(opening); start != page.npos; start = page.find(opening, start + 1)) {
        const std::string_view candidate = page.substr(start + opening.size(), longest.size());
        const auto end = candidate.find(closing);
        if (end == candidate.npos) continue;
        const std::string_view version = candidate.substr(0, end);
        const auto parts = Base::Split(version, ".");
        if (parts.size() == 3 && std::ranges::all_of(parts, isPart)) return ParseVersion(version);
    }
    return {};
}

} // namespace

void InAppUpdateChecker::InitializeService(ServiceContainer& services, ServiceStart done) {
    // Without the service or its data, the defaults of InAppUpdateAbTestData stay, with soft
    // updates off.
    if (const auto* abTests = services.GetService<IAbTestService>())
        if (const auto* data = abTests->GetTestData<InAppUpdateAbTestData>()) abTestData = *data;
    CheckForUpdates([done = std::move(done)](bool mayGoOn) {
        done(mayGoOn ? InitializationStatus::Success : InitializationStatus::Failed);
    });
}

void InAppUpdateChecker::CheckForUpdates(std::function<void(bool)> newCallback) {
    request.Abort();
    callback = std::move(newCallback);
    auto& web = Engine::App().web;
    // In this case the callback runs before CheckForUpdates() returns.
    if (TargetSettings::Instance().storeHost.empty() || !web.IsOnline()) return GoOn();
    // 4 << 20 bytes are 4 MiB.
    request = web.Send({.address = AppUpdateUrl() + "&hl=en", .timeLimit = 15, .maxBytes = 4 << 20},
                       [this](const Engine::WebAnswer& answer) {
                           if (!answer) CustomDebug::Log("[InAppUpdateChecker - CheckVersion] request aborted");
                           Compare(answer ? answer.body : "");
                       });
}

void InAppUpdateChecker::Compare(const std::string& storePage) {
    const auto app = ParseVersion(TargetSettings::Instance().versionName);
    const auto store = FindVersion(storePage), forced = ParseVersion(abTestData.ForcedUpdateVersion);
    // Versions compare part by part as numbers, so 1.9.0 is older than 1.10.0. With 1.2.0
    // installed and 1.4.0 in the store, a forced 1.3.0 blocks the game. A forced 1.5.0 is passed
    // over, and the soft check below decides.
    if (app && store) {
        // Only asks for a version that the store already offers.
        if (forced && *app < *forced && *forced <= *store) return ShowUpdatePopup(true);
        const auto sinceLast = Engine::App().clock.LocalNow() - CustomPrefs::Get<Base::DateTime>(LastSoftUpdateDateKey);
        if (abTestData.IsSoftUpdateEnabled && *app < *store && sinceLast.Days() >= SoftUpdateCooldown)
            return ShowUpdatePopup(false);
    }
    GoOn();
}

void InAppUpdateChecker::ShowUpdatePopup(bool isForced) {
    using enum FeskAndroidButtonOnPopup::ButtonIndex;
    std::vector<FeskAndroidButtonOnPopup> buttons;
    // "Remind later" is the one button that leads to GoOn(). A forced popup lacks it, so the
    // callback stays uncalled.
    if (!isForced) {
        // Stored when the popup opens, not when it is answered. The cooldown therefore also begins
        // if the player quits the game here or chooses to update.
        CustomPrefs::Set(LastSoftUpdateDateKey, Engine::App().clock.LocalNow());
        buttons.push_back({"Remind later", [this] { GoOn(); }, Neutral});
    }
    // Captures `isForced` by value because the button is pressed after this function has returned.
    const auto update = [this, isForced] {
        Engine::App().device.OpenAddress(AppUpdateUrl());
        ShowUpdatePopup(isForced); // asks again when the player returns without the update
    };
    buttons.push_back({"Update now", update, Positive});
    FeskActivity::ShowPopup("Update your app", "Please update your app to enjoy latest features!", false, buttons,
                            true);
}

} // namespace Modules::General
