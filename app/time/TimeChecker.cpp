#include "app/time/TimeChecker.h"

#include "app/storage/CommonStorage.h"
#include "app/storage/StorageManager.h"
#include "engine/app/Application.h"
#include "engine/files/Preferences.h"
#include "engine/time/Clock.h"
#include "sdk/device/TargetSettings.h"
#include "sdk/storage/CustomPrefs.h"

#include <utility>

namespace Dodi {
namespace {

constexpr double RequestTimeout = 3; // seconds

/// Never before a server has been reached, and not where there is none to set it right again: it would stand still
/// whenever the game is closed.
Base::DateTime StoredTime() {
    if (Modules::General::TargetSettings::Instance().timeHost.empty()) return Base::DateTime::Never;
    const auto* common = Storage::Get<CommonStorage>();
    const bool isKnown = common && Modules::General::IsPossibleTime(common->LastRealUtcTime);
    return isKnown ? common->LastRealUtcTime : Base::DateTime::Never;
}

} // namespace

Base::DateTime ITimeChecker::CheckedDate() const {
    return CheckedDateUtc().ToLocal(Base::TimeSpan(Engine::App().clock.LocalOffsetTicks()));
}

/// The time is written with whatever else is: by itself it is no progress, which would have to be sent to the server.
TimeChecker::TimeChecker() {
    ticking.Start([this]() -> Engine::Routine {
        for (;;) {
            co_await Engine::EndOfFrame();
            secondsSinceStored += Engine::App().clock.Delta();
        }
    });
    saves += Storage::Instance()->Formatting.Subscribe([this] {
        const Base::DateTime now = CheckedDateUtc();
        if (StoredTime() != Base::DateTime::Never) return Store(now);
        Storage::MarkForSaving<CommonStorage>(); // with the time that was seen
    });
    saves += Storage::Instance()->StorageLoaded.Subscribe([this](const std::string&) { // it may be days old
        const Base::DateTime now = known + Base::TimeSpan::FromSeconds(secondsSinceStored);
        if (known == Base::DateTime::Never || now <= StoredTime()) return;
        Storage::GetOrCreate<CommonStorage>().LastRealUtcTime = known = now;
        secondsSinceStored = 0;
    });
}

TimeChecker::~TimeChecker() { request.Abort(); }

Base::DateTime TimeChecker::CheckedDateUtc() const {
    const Base::DateTime stored = StoredTime();
    return stored == Base::DateTime::Never ? DeviceDateUtc() : stored + Base::TimeSpan::FromSeconds(secondsSinceStored);
}

Base::DateTime TimeChecker::DeviceDateUtc() const {
    return Storage::GetOrCreate<CommonStorage>().SeenTime.Follow(RealServerTime());
}

Base::DateTime TimeChecker::RealServerTime() const { return Engine::App().clock.UtcNow() - clockOffset; }

void TimeChecker::Check(Callback onComplete) {
    waiting.push_back(std::move(onComplete));
    if (waiting.size() == 1)
        request = Modules::General::AskServerTime([this](auto serverTime) { TakeAnswer(serverTime); }, RequestTimeout);
}

void TimeChecker::TakeAnswer(std::optional<Base::DateTime> serverTime) {
    if (serverTime) {
        clockOffset = Engine::App().clock.UtcNow() - *serverTime;
        Storage::GetOrCreate<CommonStorage>().SeenTime.SetRight(*serverTime);
        Store(*serverTime);
        isTimeChecked = true;
    }
    isUpdated = true;
    for (const Callback& onComplete : std::exchange(waiting, {}))
        if (onComplete) onComplete();
}

void TimeChecker::Store(Base::DateTime time) {
    Storage::GetOrCreate<CommonStorage>().LastRealUtcTime = known = time;
    Storage::MarkForSaving<CommonStorage>();
    secondsSinceStored = 0;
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
