#pragma once

#include "features/GameFeature.h"
#include "meta/quests/RoomQuests.h"

namespace Dodi {

class AnnouncementConfig final : public RemoteConfigForControllerWithInstance<AnnouncementConfig> {
public:
    std::int32_t ShowPriority = 0;
    void Describe(Base::Fields& f) override {
        ControllerConfig::Describe(f);
        REMOTE_FIELDS(f, ShowPriority);
    }
};

class AnnouncementSave final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Announcement";
    static constexpr int StorageVersion = 1;

    std::vector<RoomType> RoomsShowed;
    void Describe(Base::Fields& f) override { f("RoomsShowed", RoomsShowed); }
};

/// Tells, when the player comes home to a new room, which crafts he will find there.
class AnnouncementFeatureController final : public GameFeature<AnnouncementConfig, AnnouncementSave>,
                                            public IEnterMetaShowChainHandler {
public:
    AnnouncementFeatureController(MainManager& game, const AnnouncementConfig& config)
        : GameFeature("AnnouncementFeatureController", game, config) {}

    int GetPriority() const override { return config.ShowPriority; }
    bool IsNeedLockInputBeforeShowChain() const override { return !FindCrafts().empty(); }
    void Show(GameState from, Engine::Completion<Shown> done) override;

protected:
    std::vector<std::string> Windows() const override { return {"AnnouncementWindow"}; }

private:
    /// None when this room is not to be announced any more.
    std::vector<const Quest*> FindCrafts() const;
};

} // namespace Dodi
