#include "app/time/TimeChecker.h"

#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "engine/app/Application.h"
#include "engine/files/Preferences.h"
#include "engine/time/Clock.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/storage/CustomPrefs.h"

namespace Dodi {
namespace {

constexpr double RequestTimeout = 3; // seconds

/// Returns the last confirmed time. It is Never until a server has been reached, and also without a time server: the
/// clock would stand still while the game is closed, and nothing would correct it.
Base::DateTime StoredTime() {
    if (Modules::General::TargetSettings::Instance().timeHost.empty()) return Base::DateTime::Never;
    const auto* common = Storage::Get<CommonStorage>();
    return common ? common->LastRealUtcTime : Base::DateTime::Never;
}

} // namespace

Base::DateTime ITimeChecker::CheckedDate() const {
    return CheckedDateUtc().ToLocal(Base::TimeSpan(Engine::App().clock.LocalOffsetTicks()));
}

/// The time is saved together with other changes. By itself it is no progress that would have to be sent to the server.
TimeChecker::TimeChecker() : storedAt(Engine::App().clock.SteadyNow()) {
    saves += Storage::Instance()->Formatting.Subscribe([this] {
        if (StoredTime() != Base::DateTime::Never) Store(CheckedDateUtc());
    });
    // The loaded save may be days old.
    saves += Storage::Instance()->StorageLoaded.Subscribe([this](const std::string&) {
        if (lastStored == Base::DateTime::Never) {
            storedAt = Engine::App().clock.SteadyNow();
            return;
        }
        const Base::DateTime now = lastStored + SinceStored();
        if (now > StoredTime()) SetStoredTime(now);
    });
}

Base::DateTime TimeChecker::CheckedDateUtc() const {
    const Base::DateTime stored = StoredTime();
    if (stored == Base::DateTime::Never) return Engine::App().clock.UtcNow();
    return stored + SinceStored();
}

Base::DateTime TimeChecker::RealServerTime() const { return Engine::App().clock.UtcNow() - clockOffset; }

void TimeChecker::Check(Callback onComplete) {
    const auto onAnswer = [this, onComplete = std::move(onComplete)](std::optional<Base::DateTime> serverTime) {
        if (serverTime) {
            clockOffset = Engine::App().clock.UtcNow() - *serverTime;
            Store(*serverTime);
            isTimeChecked = true;
        }
        isUpdated = true;
        if (onComplete) onComplete();
    };
    Modules::General::AskServerTime(lifetime.Guard(onAnswer), RequestTimeout);
}

void TimeChecker::Store(Base::DateTime time) {
    SetStoredTime(time);
    Storage::MarkForSaving<CommonStorage>();
}

void TimeChecker::SetStoredTime(Base::DateTime time) {
    Storage::GetOrCreate<CommonStorage>().LastRealUtcTime = time;
    lastStored = time;
    storedAt = Engine::App().clock.SteadyNow();
}

/// Unlike Now(), steady time is not faster while the player skips animations, and goes on behind ads.
Base::TimeSpan TimeChecker::SinceStored() const {
    return Base::TimeSpan::FromSeconds(Engine::App().clock.SteadyNow() - storedAt);
}

Base::DateTime DumpyTimeChecker::CheckedDateUtc() const { return Engine::App().clock.UtcNow(); }

Base::DateTime TimeCheckerCheatable::CheckedDateUtc() const {
    return Engine::App().clock.UtcNow() + TimeCheckerCheatShift::GetShift();
}

// --- TimeCheckerCheatShift

namespace {
constexpr const char* ShiftKey = "cheatTimeShift"; // in minutes
}

void TimeCheckerCheatShift::AddShift(int minutes) {
    using Modules::General::CustomPrefs;
    CustomPrefs::Set(ShiftKey, CustomPrefs::Get<int>(ShiftKey) + minutes, true);
}

Base::TimeSpan TimeCheckerCheatShift::GetShift() {
    return Base::TimeSpan::FromMinutes(Modules::General::CustomPrefs::Get<int>(ShiftKey));
}

void TimeCheckerCheatShift::ClearShift() { Engine::App().preferences.Delete(ShiftKey); }

} // namespace Dodi
