#pragma once

#include "app/storage/StorageItem.h"
#include "base/Signal.h"
#include "engine/time/OwnRoutine.h"
#include "meta/start/LoadingTime.h"
#include "sdk/flow/AppFlowGraph.h"

namespace Dodi {

class LoadingTask;
class MainManager;

/// What players read while the game loads: another quote each day.
class LoadingQuotesStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "LoadingQuotes";
    static constexpr int StorageVersion = 1;

    std::int32_t CurrentQuoteNumber = 0;
    std::int32_t QuouteDay = Today(); // of the month, on which it was new
    void Describe(Base::Fields& f) override;

    static int Today();
};

/// Brings the game up, from its first picture until the player is at home. "meta/StartFlow" draws which of the steps
/// wait for which.
class GameStart final {
public:
    explicit GameStart(MainManager& game);
    void Begin();

private:
    using Done = AppFlow::Done;

    void ShowLoadingScreen(const Done& done);
    void InitZephOnline(const Done& done);
    void InitMetagame(const Done& done);
    /// It may have to come over the network first.
    Engine::Routine BringRoom();
    /// Home, or what a new player is to see first.
    void ShowFirstScreen(std::function<void()> isThere);
    /// A part of the loading screen's bar.
    std::shared_ptr<LoadingTask> AddPart(float weight) const;
    void LookForInternet();
    /// Until the player can touch something.
    Engine::Routine WatchFirstScreen();
    void Finish();

    std::string QuoteOfTheDay() const;

    MainManager& game;
    const std::shared_ptr<const AppFlow::AppFlowGraph> flow;
    AppFlow::Steps steps;
    const std::shared_ptr<LoadingTask> loading; // all of it, in two halves
    const std::shared_ptr<LoadingTask> basics;
    std::shared_ptr<LoadingTask> firstScreen;
    LoadingTime time;
    bool isLoading = true;
    Engine::OwnRoutine running, watching;
    Base::Connections events;
    Base::Connection returning; // the internet
};

} // namespace Dodi
