/*
 * Reads the settings of content package builds: the addresses and buckets for each environment,
 * from JSON below the content folder, and the variables of a build, from a text file in "Builds".
 * The variables pass through three steps, each calling the one before: find the path, read the
 * lines, split them into a map. Missing input becomes an exception, except in
 * AssetBundleManagerData::Load() and BuildVariablesFilePath(), whose results their callers check.
 */
#include "spare/app/configs/BundlesBuilder.h"

#include "base/Find.h"
#include "base/Text.h"
#include "engine/content/JsonFields.h"
#include "engine/files/Files.h"

#include <filesystem>
#include <stdexcept>

namespace Dodi::Downloading::AssetBundles {

using Engine::App;
namespace Files = Engine::Files;

// Checks for the file first, so that a missing one gives null instead of reaching the content
// loader.
std::shared_ptr<AssetBundleManagerData> AssetBundleManagerData::Load() {
    if (!Files::Exists(App().settings.contentFolder + "/configs/Data/AssetBundleManagerData.json")) return nullptr;
    // Both types are registered before loading, because the data holds an EnvironmentSettings as a
    // nested config.
    App().content.configs.Add<AssetBundleManagerData>().Add<EnvironmentSettings>();
    return App().content.Load<AssetBundleManagerData>("Data/AssetBundleManagerData");
}

AssetBundleManagerData::URLConfig AssetBundleManagerData::LoadUrlConfig() {
    // "Configs/URLConfig" becomes "URLConfig", so the file read is "configs/URLConfig.json" in the
    // content folder.
    const std::string name = std::filesystem::path(URLConfigFilePath).filename(); // without the folder
    const auto text = Files::Read(App().settings.contentFolder + "/configs/" + name + ".json");
    if (!text) throw std::runtime_error(std::string("Cannon load URLConfig TextAsset at path:") + URLConfigFilePath);
    URLConfig config;
    if (!Engine::FromJsonText(*text, config)) throw std::runtime_error("Cannot convert URLConfig TextAsset to Config");
    return config;
}

std::shared_ptr<AssetBundleManagerData> BundlesBuilderUtils::LoadAssetBundleManagerData() {
    auto data = AssetBundleManagerData::Load();
    if (!data) throw std::runtime_error("AssetBundleManagerData is null!");
    return data;
}

// Returns a reference into `data`, which GetBucketName() and GetBaseUrl() pass on. It is valid
// only while `data` lives and its UrlsData is unchanged.
const AssetBundleManagerData::UrlData& BundlesBuilderUtils::Find(const AssetBundleManagerData& data,
                                                                 EnvironmentType type) {
    const auto* const found = Base::FindBy(data.UrlsData, type, &AssetBundleManagerData::UrlData::environmentType);
    if (!found) throw std::runtime_error(Base::Format("URLData for environmentType:{0} is null!", type));
    return *found;
}

std::string BundlesBuilderUtils::BuildVariablesFilePath() {
    const std::string folder = (std::filesystem::current_path() / "Builds").string();
    // The name may contain "BuildVariables" anywhere. If several files match, the order of the
    // listing decides.
    for (const std::string& name : Files::List(folder))
        if (name.find("BuildVariables") != name.npos) return folder + "/" + name;
    return folder;
}

std::vector<std::string> BundlesBuilderUtils::ReadBuildVariablesFile() {
    const std::string path = BuildVariablesFilePath();
    // A directory here means that no file matched, and is treated like a file that can't be read.
    const auto text = std::filesystem::is_directory(path) ? std::nullopt : Files::Read(path);
    if (!text) throw std::runtime_error("BuildVariables file not exit at path:" + path);
    return Base::Split(*text, "\n");
}

std::map<std::string, std::string> BundlesBuilderUtils::ParseBuildVariablesFile() {
    std::map<std::string, std::string> variables;
    for (const std::string& line : ReadBuildVariablesFile()) {
        const auto parts = Base::Split(line, "=");
        // "VERSION=12" is stored as VERSION with the value 12. Blank lines and lines without "="
        // give fewer than two parts and are skipped. A repeated key throws, even if its value is
        // the same.
        if (parts.size() > 1 && !variables.emplace(parts[0], parts[1]).second)
            throw std::runtime_error("The build variable " + parts[0] + " is given twice");
    }
    return variables;
}

} // namespace Dodi::Downloading::AssetBundles
