#pragma once

#include "features/GameFeature.h"
#include "meta/quests/RoomQuests.h"
#include "ui/frames/BaseFrame.h"

namespace Engine {
class Button;
class Image;
class Text;
} // namespace Engine

namespace Dodi {

class AnnouncementConfig final : public RemoteConfigForControllerWithInstance<AnnouncementConfig> {
public:
    std::int32_t ShowPriority = 0;
    void Describe(Base::Fields& f) override {
        ControllerConfig::Describe(f);
        f("ShowPriority", ShowPriority, {.remote = "ShowPriority"});
    }
};

class AnnouncementSave final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Announcement";
    static constexpr int StorageVersion = 1;

    std::vector<RoomType> RoomsShowed;
    void Describe(Base::Fields& f) override { f("RoomsShowed", RoomsShowed); }
};

/// A craft that the player is going to try.
class AnnouncedCraft final : public Engine::Component {
public:
    void Show(const Quest& quest) const;
    void Describe(Base::Fields& f) override { f("icon", icon)("text", text); }

private:
    Engine::Ref<Engine::Image> icon;
    Engine::Ref<Engine::Text> text;
};

/// Shows the crafts of a new room until the player touches it.
class AnnouncementWindow final : public BaseFrame {
public:
    void Show(const std::vector<const Quest*>& crafts, std::function<void()> done);

    std::function<void()> OnCloseRequestedByBackButton() override {
        return [this] { Finish(); };
    }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    void Finish();

    Engine::Ref<Engine::SceneObject> craftsRoot;
    Engine::Ref<AnnouncedCraft> craftSample; // a template
    Engine::Ref<Engine::Button> touchButton, continueButton;
    std::function<void()> finished;
    Base::Connections clicks;
};

/// Tells, when the player comes into a new room, which crafts he will find there.
class AnnouncementFeatureController final : public GameFeature<AnnouncementConfig, AnnouncementSave>,
                                            public IEnterMetaShowChainHandler {
public:
    AnnouncementFeatureController(MainManager& game, const AnnouncementConfig& config)
        : GameFeature("AnnouncementFeatureController", game, config) {}

    int GetPriority() const override { return config.ShowPriority; }
    void Show(GameState from, Engine::Completion<Shown> done) override;

private:
    /// None when this room is not to be announced any more.
    std::vector<const Quest*> FindCrafts() const;
};

} // namespace Dodi
