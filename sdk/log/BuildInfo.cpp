/*
 * Loads the build's JSON record into an object held by the application and returns single values
 * from it as text.
 */
#include "sdk/log/BuildInfo.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Json.h"
#include "engine/files/Files.h"

namespace Modules::General {
namespace {

struct BuildRecord {
    Engine::Json json;

    BuildRecord() {
        const std::string path = Engine::App().settings.contentFolder + "/jenkins_build_info.json";
        const auto text = Engine::Files::Read(path);
        // A file that cannot be read leaves `json` empty without a log entry; a parse error is
        // logged.
        if (!text) return;
        if (auto read = Engine::Json::Parse(*text))
            json = *std::move(read);
        else
            Engine::Log::Error(read.GetError().Within(path).ToText());
    }
};

} // namespace

std::string BuildInfo::GetInfoByKey(std::string_view key) { return Engine::App().The<BuildRecord>().json[key].Text(); }

} // namespace Modules::General
