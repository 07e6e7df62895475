/*
 * Keeps values in memory and writes them to a JSON file. The constructor reads the file once;
 * Set() and Delete() change the memory and note the key in `unsavedKeys`. Save() reads the file
 * again and applies just the noted keys to it, so changes of other programs survive. What they
 * have written does not enter `values` here.
 */
#include "engine/files/Preferences.h"

#include "engine/app/Log.h"
#include "engine/files/Files.h"

#include <nlohmann/json.hpp>

#include <algorithm>

namespace Engine {

using nlohmann::json;

Preferences::Preferences(std::string path) : path(std::move(path)) { values = ReadFile().value_or(Values()); }

std::optional<Preferences::Values> Preferences::ReadFile() const {
    const auto text = Files::Read(path);
    if (!text) return {};
    // With `false` a syntax error throws no exception, but gives a value that is no object and so
    // ends up in the branch below.
    const json stored = json::parse(*text, nullptr, false);
    if (!stored.is_object()) {
        Log::Error("The preferences in " + path + " are damaged");
        Files::Move(path, path + ".damaged");
        return {};
    }
    Values result;
    for (auto& [key, value] : stored.items()) {
        // Integers have to be tested first, since is_number() is true for them as well: 3 becomes
        // an integer, 3.5 a float.
        if (value.is_number_integer())
            result[key] = value.get<std::int64_t>();
        else if (value.is_number())
            result[key] = value.get<float>();
        else if (value.is_string())
            result[key] = value.get<std::string>();
    }
    return result;
}

bool Preferences::Save() {
    if (unsavedKeys.empty()) return true;
    // If the file is gone or damaged, all values in memory are written instead of only the changed
    // ones.
    Values saved = ReadFile().value_or(values); // another program may have changed it
    for (auto& key : unsavedKeys)
        if (const auto found = values.find(key); found != values.end())
            saved[key] = found->second;
        else
            saved.erase(key);
    json stored = json::object();
    for (auto& [key, value] : saved) std::visit([&](auto& plain) { stored[key] = plain; }, value);
    // Text that isn't valid UTF-8 gets replacement characters; by default, dump() would throw.
    const std::string text = stored.dump(1, ' ', false, json::error_handler_t::replace);
    if (Files::Write(path, text) != FileResult::Done) {
        Log::Error("The preferences could not be written to " + path);
        return false;
    }
    // After a failure the keys stay noted, so the next Save() tries them again.
    unsavedKeys.clear();
    return true;
}

void Preferences::Set(std::string_view key, Value value) {
    values.insert_or_assign(std::string(key), std::move(value));
    unsavedKeys.emplace(key);
}

void Preferences::Delete(std::string_view key, bool canWait) {
    if (const auto found = values.find(key); found != values.end()) {
        // The key must be copied before erase() destroys it together with the entry.
        unsavedKeys.insert(found->first);
        values.erase(found);
    }
    if (!canWait) Save();
}

void Preferences::DeleteAllBut(std::span<const std::string> keys) {
    // Loops over a copy, because Delete() removes entries from `values`. Saving waits until the
    // end, so the file is written at most once.
    for (auto& [key, value] : Values(values))
        if (std::ranges::find(keys, key) == keys.end()) Delete(key, /*canWait*/ true);
    Save();
}

} // namespace Engine
