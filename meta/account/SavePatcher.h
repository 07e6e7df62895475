#pragma once

#include "online/services/Storage.h"

#include <functional>
#include <map>

namespace Dodi {

class Currencies;

/// Makes the changes that support wants in a save. The save remembers them: the server may name them again, until it
/// has got one with them.
class ZephOnlineSavePatcher {
public:
    /// Throws when the arguments are no good.
    using Handler = std::function<void(const std::vector<std::string>& args)>;

    explicit ZephOnlineSavePatcher(Currencies& currencies);

    /// Features bring patches of their own. The save may have come before them: what waits is applied at once.
    void AddOperation(const std::string& operation, Handler handler);

    /// In place of those that have not been applied.
    void StorePatches(std::vector<ZephOnline::SavePatch> newPatches) { patches = std::move(newPatches); }
    /// Those that the save has not had. One that fails holds up no other.
    void ApplyStoredPatches();
    /// All features are there: what nobody knows is no patch of this game.
    void SkipWaiting();

private:
    std::map<std::string, Handler> handlers;
    std::vector<ZephOnline::SavePatch> patches, waiting; // for their save; for those who know what to do
};

} // namespace Dodi
