#pragma once

#include "engine/scene/Component.h"
#include "match3/session/Session.h"
#include "match3/tools/ReplayRepository.h"
#include "match3/tools/ToolWindow.h"

#include <functional>
#include <optional>

namespace Puzzle::Match3 {

class Match3Service;

/// The replays of one chain, and what the chosen one is about. It lies over a session, and goes with it.
class ReplayList final : public Engine::Component {
public:
    /// Who closes it without a choice comes back to where he was.
    void Open(Replays::ReplayRepository& replays, Match3Service& newService, IMatch3SessionsController& newController,
              std::function<void()> goBack = {});
    bool IsShown() const { return window && window->IsShown(); }

private:
    void Fill();
    void Preview(const Replays::ReplayDataContainer& item);
    void AskToDelete(const std::string& item);

    std::optional<ToolWindow> window;
    Replays::ReplayRepository* repository = nullptr;
    Match3Service* service = nullptr;
    IMatch3SessionsController* controller = nullptr;
    Replays::ReplayChain* chain = nullptr;
    std::string chosen, typed; // the first one, until the developer chooses
};

} // namespace Puzzle::Match3
