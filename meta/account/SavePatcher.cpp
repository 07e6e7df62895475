/*
 * Stored patches are taken over once per call of ApplyStoredPatches() and sorted: those with a
 * known operation run at once, those with an unknown one wait until AddOperation() brings the
 * handler or SkipWaiting() drops them. The id of a patch is written into the save after its
 * handler has succeeded, and patches whose id is found there are passed over.
 */
#include "meta/account/SavePatcher.h"

#include "app/economy/Currencies.h"
#include "app/economy/UserStorage.h"
#include "app/storage/StorageManager.h"
#include "base/Find.h"
#include "base/Text.h"
#include "engine/app/Log.h"
#include "meta/account/ZephOnlineManager.h"

#include <algorithm>
#include <charconv>
#include <limits>
#include <stdexcept>

namespace Dodi {

namespace {

/// Adds coins, or takes them away if the number is negative. For new players, the amount with which everybody starts is
/// included.
void IncreaseGold(Currencies& currencies, const std::vector<std::string>& args) {
    if (args.empty())
        throw std::invalid_argument("Patch IncreaseGoldPatchHandler require arguments but have empty args list");
    const std::string& text = args[0];
    std::int32_t amount = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), amount);
    // The whole text must be a number: "12abc" stops before the end, and an empty text or "+5"
    // gives an error.
    if (error != std::errc() || end != text.data() + text.size())
        throw std::invalid_argument("'" + text + "' is no amount");
    // Added in 64 bits, because the sum can exceed 32 bits before it is limited. With 100 coins,
    // an amount of -250 gives 0 rather than -150.
    const std::int64_t sum = std::int64_t(currencies.GetHardCurrency()) + amount;
    Storage::GetOrCreate<UserStorage>().HardCurrency =
        static_cast<std::int32_t>(std::clamp<std::int64_t>(sum, 0, std::numeric_limits<std::int32_t>::max()));
    Storage::MarkForSaving<UserStorage>();
    currencies.NotifyCurrenciesUpdated(); // the game may be running
}

} // namespace

ZephOnlineSavePatcher::ZephOnlineSavePatcher(Currencies& currencies) {
    // Keeps a reference, so the currencies must outlive this object.
    AddOperation("IncreaseGold", [&currencies](auto& args) { IncreaseGold(currencies, args); });
}

static void Apply(const ZephOnline::SavePatch& patch, const ZephOnlineSavePatcher::Handler& handler) {
    try {
        // A handler should check its arguments before it changes anything: what it did before
        // throwing stays, while the patch can be applied again.
        handler(patch.Args);
        Storage::GetOrCreate<MetaSystemStorage>().Patches.push_back(patch.Id);
        Storage::MarkForSaving<MetaSystemStorage>();
    } catch (...) { // not marked as applied, so that support can send a corrected patch
        Engine::Log::Exception("a patch of the save");
        Engine::Log::Error("Error when using Patch " + patch.Id + " " + patch.Operation);
    }
}

void ZephOnlineSavePatcher::AddOperation(const std::string& operation, Handler handler) {
    const auto& storedHandler = handlers[operation] = std::move(handler);
    std::erase_if(waiting, [&](const auto& patch) {
        if (patch.Operation != operation) return false;
        Apply(patch, storedHandler);
        // Also removed if the handler failed; it then has to be stored again for another attempt.
        return true;
    });
}

void ZephOnlineSavePatcher::ApplyStoredPatches() {
    waiting.clear(); // these belonged to the previous save
    // Emptied before the loop, so a second call doesn't apply the same patches again.
    for (const auto& patch : std::exchange(patches, {})) {
        if (patch.Id.empty()) {
            Engine::Log::Error("A patch with the operation '" + patch.Operation +
                               "' has no Id, and would be applied at each start. Skip");
            continue;
        }
        // Checked for each patch, so a repeated id in one batch is skipped once the first has been
        // applied.
        if (Base::Contains(Storage::GetOrCreate<MetaSystemStorage>().Patches, patch.Id)) continue;
        if (const auto handler = handlers.find(patch.Operation); handler != handlers.end()) {
            Apply(patch, handler->second);
            continue;
        }
        if (patch.Operation.empty()) {
            Engine::Log::Error("Patch " + patch.Id + " has no Operation name. Skip");
            continue;
        }
        waiting.push_back(patch);
    }
}

// Dropped patches aren't marked as applied, so they can be tried again if they are stored anew.
void ZephOnlineSavePatcher::SkipWaiting() {
    for (const auto& patch : std::exchange(waiting, {}))
        Engine::Log::Error("Has patch " + patch.Id + " " + patch.Operation + " " + Base::Join(patch.Args, ";") +
                           ". \n But have not valid patch handler. Skip");
}

} // namespace Dodi
