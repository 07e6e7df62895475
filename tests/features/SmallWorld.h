#pragma once

#include "features/Features.h"
#include "meta/MainManager.h"
#include "sdk/sound/SoundManager.h"
#include "tests/meta/account/World.h"

#include <optional>

/// Machine for games with windows and events, not only with the save, the shop and the account.
struct WholeMachine final : Machine {
    WholeMachine();
    std::unique_ptr<PlayedGame> Start(World& world, Device& device) override;

    std::optional<Modules::Sound::SoundManager> sounds;
};

/// The parts of a SmallGame that must exist before its PlayedGame, which refers to them.
struct GameWithStore {
    GameWithStore(WholeMachine& machine, World& world, Device& device);
    ~GameWithStore();

    UnreliableStore store;
    std::optional<Dodi::MainManager> game;
};

/// The whole game without its screens. The player gets a present each day, and fills pinatas.
class SmallGame final : public GameWithStore, public PlayedGame {
public:
    SmallGame(WholeMachine& machine, World& world, Device& device);
    static SmallGame& Of(Session& session) { return static_cast<SmallGame&>(*session.game); }

    void DataArrived(bool isSaveReplaced) override { game->DataArrived(isSaveReplaced); }
    void Begin() override;
    void ComeHome(Session& session) override;

private:
    void PlayLevel() override;
};
