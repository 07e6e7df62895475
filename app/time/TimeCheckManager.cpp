/*
 * Keeps the game's time confirmed by following the application's and the network's signals. Losing
 * focus or the network drops the confirmation and stops the retries; coming back asks the server
 * again. A check that ends unconfirmed starts a routine that asks again after growing pauses.
 */
#include "app/time/TimeCheckManager.h"

#include "app/network/InternetManager.h"
#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "app/time/RetryPause.h"
#include "engine/app/Application.h"
#include "engine/time/Clock.h"
#include "sdk/device/TargetSettings.h"

namespace Dodi {
namespace {

int LoadHourOffset() {
    auto& common = Storage::GetOrCreate<CommonStorage>();
    // Real offsets are far above -99 hours, so a lower value means that none has been stored yet.
    if (common.LocalHourOffset < -99) {
        // The division drops part hours: 5:30 ahead of UTC gives 5, and 3:30 behind gives -3.
        common.LocalHourOffset =
            static_cast<int>(Engine::App().clock.LocalOffsetTicks() / Base::TimeSpan::TicksPerHour);
        Storage::MarkForSaving<CommonStorage>();
    }
    return common.LocalHourOffset;
}

std::unique_ptr<ITimeChecker> MakeChecker(bool isCheatPanelEnabled) {
    if (isCheatPanelEnabled) return std::make_unique<TimeCheckerCheatable>();
    return std::make_unique<TimeChecker>();
}

} // namespace

TimeCheckManager::TimeCheckManager(InternetManager& internet, bool isCheatPanelEnabled)
    : checker(MakeChecker(isCheatPanelEnabled)), storedHourOffset(LoadHourOffset()) {
    auto& application = Engine::App();
    for (auto* signal : {&application.Paused, &application.FocusLost})
        connections += signal->Subscribe([this] { DropState(); });
    for (auto* signal : {&application.Resumed, &application.FocusGained})
        connections += signal->Subscribe([this] { TriggerChecking(); });
    connections += internet.InternetStatusChanged.Subscribe([this](bool isAvailable) {
        if (isAvailable)
            TriggerChecking();
        else
            DropState();
    });
    TriggerChecking();
}

void TimeCheckManager::DropState() {
    repeating.Stop();
    checker->DropState();
}

bool TimeCheckManager::IsConfirmed() const {
    // Without a time host nothing could ever confirm the time, so it counts as confirmed and no
    // retries start.
    return Modules::General::TargetSettings::Instance().timeHost.empty() || checker->IsTimeChecked();
}

void TimeCheckManager::TriggerChecking(ITimeChecker::Callback onComplete) {
    checker->Check([this, onComplete = std::move(onComplete)] {
        if (onComplete) onComplete();
        TimeUpdated.Raise();
        // Checks made by Repeat() end here too, while it is still running; starting it again would
        // reset its pause to 5 seconds.
        if (!IsConfirmed() && !repeating.IsRunning()) repeating.Start([this] { return Repeat(); });
    });
}

Engine::Routine TimeCheckManager::Repeat() {
    for (RetryPause pause; !checker->IsTimeChecked();) {
        pause.Start();
        co_await Engine::Until([&] { return pause.IsOver(); });
        // Another signal may have brought a confirmation during the pause. The answer isn't
        // awaited here: the next pause, of 10 seconds after the first 5, begins at once.
        if (!checker->IsTimeChecked()) TriggerChecking();
    }
}

} // namespace Dodi
