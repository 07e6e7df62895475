/*
 * Keeps replays in named chains on a repository backend. A commit names the replay after its kind
 * and the time, and passes it to its ReplayChain, which writes the file and lists it. Containers
 * hand out the data through Read(): from memory for replays added in this run, otherwise from the
 * file at the first call. The constructor makes sure that the chains in OwnChainNames are listed,
 * and the commit and delete methods rely on that.
 */
#include "match3/tools/ReplayRepository.h"

#include "base/DateTime.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/time/Clock.h"
#include "puzzle/data/LevelData.h"
#include "puzzle/game/GameRules.h"
#include "puzzle/levels/LevelRepository.h"

#include <algorithm>
#include <optional>

namespace Replays {

bool ReplayChain::AddReplay(const ReplayData& replay) {
    // ReplayMeta must be set, and its name filled in, as Commit() does.
    const std::string& name = replay.ReplayMeta->Name;
    if (!backend->IsEditable()) return false;
    const auto bytes = Puzzle::DataSerializer::Serialize(&replay);
    // Reading the replay back logs its problems now. The copy stays as it is, while the game goes on recording.
    const std::shared_ptr<const ReplayData> copy = serializer.Deserialize<ReplayData>(bytes);
    Delete(name); // replays of the same second have the same name
    if (!backend->WriteData(Name(), name, bytes)) return false;
    Add({name, [copy] { return copy; }});
    return true;
}

ReplayDataContainer ReplayChain::CreateItem(const std::string& itemName) {
    // Captures copies instead of the chain itself, so reading doesn't depend on the chain still
    // existing.
    const auto read = [backend = backend, serializer = serializer, chain = Name(), itemName] {
        const auto bytes = backend->ReadData(chain, itemName);
        return std::shared_ptr<const ReplayData>(bytes ? serializer.Deserialize<ReplayData>(*bytes) : nullptr);
    };
    // The optional tells "not read yet" from "read, but null", so an unreadable file isn't read
    // again at each call. The cache is behind a shared pointer, so copies of the container use the
    // same result.
    return {itemName, [read, cache = std::make_shared<std::optional<std::shared_ptr<const ReplayData>>>()] {
                if (!*cache) *cache = read();
                return **cache;
            }};
}

void ReplayChain::SortItems(std::vector<ReplayDataContainer>& listed) {
    std::ranges::sort(listed, {}, &ReplayDataContainer::ItemName);
}

ReplayRepository::ReplayRepository(const std::shared_ptr<Puzzle::IRepositoryBackend>& backend,
                                   Puzzle::DataSerializer serializer, std::string uiName)
    : UiName(std::move(uiName)) {
    auto names = backend->GetChainsList();
    for (const auto name : OwnChainNames) {
        if (std::ranges::find(names, name) != names.end()) continue;
        // A backend that can't be edited gets no new chain, but the name is listed all the same,
        // as an empty chain would be.
        if (backend->IsEditable()) backend->CreateChain(std::string(name));
        names.emplace_back(name);
    }
    for (auto& name : names) chains.push_back(std::make_unique<ReplayChain>(name, backend, serializer));
}

ReplayChain& ReplayRepository::Chain(std::string_view name) const {
    // There is no check for a missing chain, so the name must be that of an existing one. Callers
    // pass names from OwnChainNames only; DeleteReplay() checks this first.
    return **std::ranges::find(chains, name, [](auto& chain) -> std::string_view { return chain->Name(); });
}

bool ReplayRepository::CommitLastReplay(ReplayData& replay) {
    const bool isSaved = Commit(LastReplayChainName, "Last replay", replay);
    ReplayChain& chain = Chain(LastReplayChainName);
    while (chain.Items().size() > LastReplaysCount) chain.Delete(chain.Items().front().ItemName);
    return isSaved;
}

bool ReplayRepository::CanDeleteFrom(std::string_view chain) {
    return std::ranges::find(OwnChainNames, chain) != std::end(OwnChainNames);
}

void ReplayRepository::DeleteReplay(std::string_view chain, const std::string& item) const {
    if (CanDeleteFrom(chain)) Chain(chain).Delete(item);
}

bool ReplayRepository::Commit(std::string_view chain, std::string_view kind, ReplayData& replay) const {
    // Set before the replay is serialized, so the file contains its own name. This changes the
    // caller's replay, which is why it isn't const.
    replay.ReplayMeta->Name =
        Base::Format("{0} {1}.{2}", kind, Engine::App().clock.LocalNow().ToText("dd-MM-yyyy - HH.mm.ss"),
                     Puzzle::FileDescriptions::ReplayExtension);
    return Chain(chain).AddReplay(replay);
}

} // namespace Replays
