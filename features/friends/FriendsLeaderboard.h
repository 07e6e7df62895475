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

/// Leaderboard tab with the player's friends, or with an invitation to sign in.
class FriendsLeaderboard final : public Engine::Component {
public:
    /// Sets the source of the friends, which must outlive this component or be replaced. Null: only the invitation to
    /// sign in is visible.
    void SetObserver(FriendsLeaderboardController* newFriends);
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    void Refresh() const;

    Engine::Ref<Engine::SceneObject> logInFrame;
    Engine::Ref<PlayersLeaderboard> playersList;
    Engine::Ref<Engine::Button> logInButton;
    FriendsLeaderboardController* friends = nullptr;
    Base::Connection changes;
};

} // namespace Dodi
