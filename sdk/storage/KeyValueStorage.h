#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>

namespace Modules::Vorrel {

/// A store of texts by key.
class IKeyValueStorage {
public:
    virtual ~IKeyValueStorage() = default;
    virtual bool ContainsKey(const std::string& key) const = 0;
    virtual std::optional<std::string> TryGetValue(const std::string& key) const = 0;
    virtual void Set(const std::string& key, std::string value) = 0;
    /// Whether there was one.
    virtual bool Remove(const std::string& key) = 0;
    /// Writes it all down, where the store outlives the program.
    virtual bool Save() = 0;
};

/// The application's preferences.
class PrefsStorage : public IKeyValueStorage {
public:
    bool ContainsKey(const std::string& key) const override;
    std::optional<std::string> TryGetValue(const std::string& key) const override;
    void Set(const std::string& key, std::string value) override;
    bool Remove(const std::string& key) override;
    bool Save() override;
};

class InMemoryKeyValueStorage : public IKeyValueStorage {
public:
    bool ContainsKey(const std::string& key) const override { return values.contains(key); }
    std::optional<std::string> TryGetValue(const std::string& key) const override {
        const auto found = values.find(key);
        return found == values.end() ? std::nullopt : std::optional(found->second);
    }
    void Set(const std::string& key, std::string value) override { values[key] = std::move(value); }
    bool Remove(const std::string& key) override { return values.erase(key) > 0; }
    bool Save() override { return true; }

private:
    std::map<std::string, std::string> values;
};

/// A few texts that are on the disk as soon as Set() answers: who the player is, when the game was installed.
class PersistentStorage {
public:
    static bool Set(const std::string& key, const std::string& value);
    /// Empty when there is none.
    static std::string Get(const std::string& key);
    static bool Remove(const std::string& key);
};

} // namespace Modules::Vorrel
