#pragma once

#include "base/TypeName.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "sdk/log/CustomDebug.h"

namespace Modules::General {

/// Base class of configs that exist once, in a file named after their class: `class Prices : public
/// AssetSingleton<Prices>` is `configs/Prices.json`.
template <class T, class Asset = Engine::Config>
class AssetSingleton : public Asset {
public:
    static std::string_view FileName() { return Base::TypeName<T>(); }

    /// Returns the config. If the file is missing or damaged, all fields have their default values.
    static T& Instance() {
        auto& instance = Engine::App().The<Cached>().instance;
        if (!instance) {
            const bool hasFile = HasFile();
            instance = Load();
            if (!hasFile || !instance)
                CustomDebug::LogWarning("No instance of " + std::string(FileName()) + " found, using default values");
            if (!instance) instance = std::make_shared<T>();
        }
        return *instance;
    }
    /// Whether the file exists and can be read, or Instance() was called before.
    static bool DoesInstanceExist() { return Engine::App().The<Cached>().instance || (HasFile() && Load()); }

private:
    static bool HasFile() { return Engine::App().content.template Has<T>(FileName()); }
    static std::shared_ptr<T> Load() {
        auto& content = Engine::App().content;
        content.configs.template Add<T>();
        return content.template Load<T>(FileName());
    }

    struct Cached {
        std::shared_ptr<T> instance;
    };
};

} // namespace Modules::General
