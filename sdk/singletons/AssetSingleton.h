#pragma once

#include "base/TypeName.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/files/Files.h"

namespace Modules::General {

/// Base of configs that exist once, in a file with the name of their class: `class Prices : public
/// AssetSingleton<Prices>` is `configs/Prices.json`.
template <class T, class Asset = Engine::Config>
class AssetSingleton : public Asset {
public:
    static std::string_view FileName() { return Base::TypeName<T>(); }

    /// With default values when nobody has made the file.
    static T& Instance() {
        auto& instance = Engine::App().The<Cached>().instance;
        if (!instance) {
            if (!DoesInstanceExist())
                Engine::Log::Warning("No instance of " + std::string(FileName()) + " found, using default values");
            auto& content = Engine::App().content;
            content.configs.Add<T>();
            instance = content.Load<T>(FileName());
        }
        return *instance;
    }
    /// Whether somebody has made the file, or has asked for the instance before.
    static bool DoesInstanceExist() {
        auto& app = Engine::App();
        return app.The<Cached>().instance ||
               Engine::Files::Exists(app.settings.contentFolder + "/configs/" + std::string(FileName()) + ".json");
    }

private:
    struct Cached {
        std::shared_ptr<T> instance;
    };
};

} // namespace Modules::General
