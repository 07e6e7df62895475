#pragma once

#include "engine/scene/Component.h"
#include "match3/session/Session.h"
#include "match3/tools/ReplayRepository.h"
#include "match3/tools/ToolWindow.h"

#include <functional>
#include <optional>

namespace Puzzle::Match3 {

class Match3Service;

/// Window with the replays of a chain, and details about the selected one. It belongs to a session's object, and is
/// destroyed with it.
class ReplayList final : public Engine::Component {
public:
    /// `goBack` is called if the developer closes the window without choosing a replay.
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
    std::string selectedItem, search; // selected replay (empty = the first one), and text of the search
};

} // namespace Puzzle::Match3
