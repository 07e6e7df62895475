#pragma once

#include "base/TypeName.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "sdk/log/CustomDebug.h"

namespace Modules::General {

/// Base of configs that exist once, in a file with the name of their class: `class Prices : public
/// AssetSingleton<Prices>` is `configs/Prices.json`.
template <class T, class Asset = Engine::Config>
class AssetSingleton : public Asset {
public:
    static std::string_view FileName() { return Base::TypeName<T>(); }

    /// With default values when nobody has made the file, or it is of something else.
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
    /// Whether somebody has made the file, or has asked for the instance before.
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
