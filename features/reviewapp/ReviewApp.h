#pragma once

#include "base/Lifetime.h"
#include "features/GameFeature.h"

#include <limits>

namespace Dodi {

/// The content has no such config, so the feature is off: this game asks with a window of its own, see RateUs.
class ReviewAppControllerConfig final : public RemoteConfigForControllerWithInstance<ReviewAppControllerConfig> {
public:
    static constexpr Base::TimeSpan ShowPeriod = Base::TimeSpan::FromDays(90);
    ReviewAppControllerConfig() { StartEventTriggerData.Match3LevelIndex = 10; }
};

class ReviewAppStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "ReviewApp";
    static constexpr int StorageVersion = 1;

    std::int64_t LastTime = 0; // when the store has last asked, in steps of 100 nanoseconds since 1601; 0 = never
    void Describe(Base::Fields& f) override { f("LastTime", LastTime); }
};

/// For builds whose store can ask for a review itself. Lets it do so when the player comes home, but not more often
/// than ShowPeriod.
class ReviewAppController final : public GameFeature<ReviewAppControllerConfig, ReviewAppStorage>,
                                  public IEnterMetaShowChainHandler {
public:
    ReviewAppController(MainManager& game, const ReviewAppControllerConfig& config)
        : GameFeature("ReviewAppController", game, config) {}

    int GetPriority() const override { return std::numeric_limits<int>::max(); }
    bool IsNeedLockInputBeforeShowChain() const override { return false; }
    void Show(GameState from, Engine::Completion<Shown> done) override;

private:
    Base::Lifetime lifetime; // the store may answer after this object is gone
};

} // namespace Dodi
