#include "engine/files/Preferences.h"

#include "engine/app/Log.h"
#include "engine/files/Files.h"

#include <nlohmann/json.hpp>

#include <algorithm>

namespace Engine {

using nlohmann::json;

Preferences::Preferences(std::string path) : path(std::move(path)) { Load(); }

void Preferences::Load() {
    const auto text = Files::Read(path);
    if (!text) return;
    const json stored = json::parse(*text, nullptr, false);
    if (!stored.is_object()) {
        Log::Error("The preferences in " + path + " are damaged and start afresh");
        Files::Move(path, path + ".damaged");
        return;
    }
    for (auto& [key, value] : stored.items()) {
        if (value.is_number_integer())
            values[key] = value.get<std::int64_t>();
        else if (value.is_number())
            values[key] = value.get<float>();
        else if (value.is_string())
            values[key] = value.get<std::string>();
    }
}

bool Preferences::Save() {
    if (!changed) return true;
    json stored = json::object();
    for (auto& [key, value] : values) std::visit([&](auto& plain) { stored[key] = plain; }, value);
    const std::string text = stored.dump(1, ' ', false, json::error_handler_t::replace);
    if (Files::Write(path, text) != FileResult::Done) {
        Log::Error("The preferences could not be written to " + path);
        return false;
    }
    changed = false;
    return true;
}

void Preferences::Set(std::string_view key, Value value) {
    values.insert_or_assign(std::string(key), std::move(value));
    changed = true;
}

void Preferences::Delete(std::string_view key, bool canWait) {
    if (const auto found = values.find(key); found != values.end()) {
        values.erase(found);
        changed = true;
    }
    if (!canWait) Save();
}

void Preferences::DeleteAllBut(std::span<const std::string> keys) {
    changed |=
        std::erase_if(values, [&](auto& entry) { return std::ranges::find(keys, entry.first) == keys.end(); }) > 0;
    Save();
}

} // namespace Engine
