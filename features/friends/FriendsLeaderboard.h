#pragma once

#include "base/Signal.h"
#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"

namespace Engine {
class Button;
}

namespace Dodi {

class FriendsLeaderboardController;
class PlayersLeaderboard;

/// The page of the player's friends, or an invitation to sign in.
class FriendsLeaderboard final : public Engine::Component {
public:
    void SetObserver(FriendsLeaderboardController* newObserver);
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void Refresh() const;

    Engine::Ref<Engine::SceneObject> logInFrame;
    Engine::Ref<PlayersLeaderboard> playersList;
    Engine::Ref<Engine::Button> logInButton;
    FriendsLeaderboardController* observer = nullptr;
    Base::Connection changes;
};

} // namespace Dodi
