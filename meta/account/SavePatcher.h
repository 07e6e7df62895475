#pragma once

#include "online/services/Storage.h"

#include <functional>
#include <map>

namespace Dodi {

class Currencies;

/// Applies changes that support has made for the player's save. The save remembers them, because the server repeats
/// them until it has got a save that contains them.
class ZephOnlineSavePatcher {
public:
    /// Must throw if the arguments are invalid.
    using Handler = std::function<void(const std::vector<std::string>& args)>;

    explicit ZephOnlineSavePatcher(Currencies& currencies);

    /// Adds an operation of a feature. Patches that are already waiting for it are applied at once.
    void AddOperation(const std::string& operation, Handler handler);

    /// Replaces the patches that haven't been applied yet.
    void StorePatches(std::vector<ZephOnline::SavePatch> newPatches) { patches = std::move(newPatches); }
    /// Applies the stored patches that the save hasn't had yet. An error in one doesn't stop the others. Unknown
    /// operations wait for AddOperation().
    void ApplyStoredPatches();
    /// Must be called when all features exist: drops the patches whose operation is still unknown.
    void SkipWaiting();

private:
    std::map<std::string, Handler> handlers;
    /// Not applied yet: `patches` wait for ApplyStoredPatches(), `waiting` for AddOperation().
    std::vector<ZephOnline::SavePatch> patches, waiting;
};

} // namespace Dodi
