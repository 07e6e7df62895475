#include "meta/account/SavePatcher.h"

#include "app/economy/Currencies.h"
#include "app/economy/UserStorage.h"
#include "app/storage/StorageManager.h"
#include "engine/app/Log.h"

#include <algorithm>
#include <charconv>
#include <limits>
#include <stdexcept>

namespace Dodi {

namespace {

/// Taken away when the number is below 0. A player who has never had any begins with what everybody has.
void IncreaseGold(const Currencies& currencies, const std::vector<std::string>& args) {
    if (args.empty()) throw std::invalid_argument("there is no amount");
    const std::string& text = args[0];
    std::int32_t amount = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), amount);
    if (error != std::errc() || end != text.data() + text.size())
        throw std::invalid_argument("'" + text + "' is no amount");
    const std::int64_t sum = std::int64_t(currencies.GetHardCurrency()) + amount;
    Storage::GetOrCreate<UserStorage>().HardCurrency =
        static_cast<std::int32_t>(std::clamp<std::int64_t>(sum, 0, std::numeric_limits<std::int32_t>::max()));
    Storage::MarkForSaving<UserStorage>();
}

} // namespace

ZephOnlineSavePatcher::ZephOnlineSavePatcher(Currencies& currencies) {
    AddOperation("IncreaseGold", [&currencies](auto& args) { IncreaseGold(currencies, args); });
}

void ZephOnlineSavePatcher::ApplyStoredPatches() {
    for (const auto& patch : std::exchange(patches, {})) {
        if (const auto handler = handlers.find(patch.Operation); handler != handlers.end())
            Engine::Guarded("the patch " + patch.Id + " " + patch.Operation, [&] { handler->second(patch.Args); });
        else
            Engine::Log::Error("Nobody knows how to apply the patch " + patch.Id + " '" + patch.Operation + "'");
    }
}

} // namespace Dodi
