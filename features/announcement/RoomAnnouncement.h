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

/// Announces the crafts of a new room when the player comes home to it for the first time.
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
    /// Returns the crafts of the current room. Empty if the room needs no announcement: it was announced before, one of
    /// its quests is done, it is not in the main branch, or its template says so.
    std::vector<const Quest*> FindCrafts() const;
};

} // namespace Dodi
