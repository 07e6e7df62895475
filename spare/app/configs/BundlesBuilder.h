#pragma once

#include "app/configs/Environment.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

// Settings and functions for tools that build the content packages for download: addresses and buckets of each
// environment. The game reads its addresses from AssetPackagesConfig.
namespace Dodi::Downloading::AssetBundles {

/// Config `configs/Data/AssetBundleManagerData.json`.
class AssetBundleManagerData final : public Engine::Config {
public:
    static constexpr const char* URLConfigFilePath = "Configs/URLConfig";

    struct UrlData {
        EnvironmentType environmentType = EnvironmentType::Dev;
        std::string baseUrl, bucketName;
        void Describe(Base::Fields& f) { FIELDS(f, environmentType, baseUrl, bucketName); }
    };
    struct URLConfig {
        std::vector<UrlData> environmentTypes;
        void Describe(Base::Fields& f) { FIELDS(f, environmentTypes); }
    };

    std::vector<UrlData> UrlsData;
    std::shared_ptr<EnvironmentSettings> environmentSettings; // null = settings of the game

    /// Returns null if there is no such file.
    static std::shared_ptr<AssetBundleManagerData> Load();
    /// This function, and those of BundlesBuilderUtils, throw if something is missing or can't be read.
    static URLConfig LoadUrlConfig();

    void Describe(Base::Fields& f) override { f("urlsData", UrlsData)("environmentSettings", environmentSettings); }
};

struct BundlesConfig {
    std::string branchName;
    std::int32_t bundlesVersion = 0;
};

class BundlesBuilderUtils {
public:
    static constexpr const char *AssetsRootName = "AssetBuild", *RemoteFolderName = AssetsRootName,
                                *LocalDirName = "Local", *RemoteDirName = "Remote";

    static std::shared_ptr<AssetBundleManagerData> LoadAssetBundleManagerData();
    /// Returns the environment for which the build is made.
    static EnvironmentType GetEnvironmentType(const AssetBundleManagerData& data) {
        const auto& settings = data.environmentSettings;
        return (settings ? *settings : EnvironmentSettings::Instance()).environmentType;
    }
    static const std::string& GetBucketName(const AssetBundleManagerData& data, EnvironmentType type) {
        return Find(data, type).bucketName;
    }
    static const std::string& GetBaseUrl(const AssetBundleManagerData& data, EnvironmentType type) {
        return Find(data, type).baseUrl;
    }
    /// Returns for example "PROD".
    static std::string GetEnvironmentName(EnvironmentType type) {
        return Environment::GetEnvironmentTypePathPart(type);
    }

    // Variables that the build server has written into the folder "Builds" below the working directory, as lines
    // "key=value". If there is no such file, the first function returns the path of the folder, and the others throw.
    static std::string BuildVariablesFilePath();
    static std::vector<std::string> ReadBuildVariablesFile();
    static std::map<std::string, std::string> ParseBuildVariablesFile();

private:
    static const AssetBundleManagerData::UrlData& Find(const AssetBundleManagerData& data, EnvironmentType type);
};

} // namespace Dodi::Downloading::AssetBundles
