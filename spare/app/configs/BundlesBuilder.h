#pragma once

#include "app/configs/Environment.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

/// For whoever builds the content that players download: where it lies for each environment. The game reads its
/// addresses from AssetPackagesConfig.
namespace Dodi::Downloading::AssetBundles {

/// `configs/Data/AssetBundleManagerData.json`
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
    std::shared_ptr<EnvironmentSettings> environmentSettings; // none: those of the game

    /// None when there is no such file.
    static std::shared_ptr<AssetBundleManagerData> Load();
    /// These throw when something is missing or cannot be read, and so does everything below.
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
    /// That the build is made for.
    static EnvironmentType GetEnvironmentType(const AssetBundleManagerData& data) {
        const auto& own = data.environmentSettings;
        return (own ? *own : EnvironmentSettings::Instance()).environmentType;
    }
    static const std::string& GetBucketName(const AssetBundleManagerData& data, EnvironmentType type) {
        return Find(data, type).bucketName;
    }
    static const std::string& GetBaseUrl(const AssetBundleManagerData& data, EnvironmentType type) {
        return Find(data, type).baseUrl;
    }
    /// "PROD"
    static std::string GetEnvironmentName(EnvironmentType type) {
        return Environment::GetEnvironmentTypePathPart(type);
    }

    // What the machine that builds has written, a "key=value" a line, into "Builds" below the working folder.
    static std::string BuildVariablesFilePath();
    static std::vector<std::string> ReadBuildVariablesFile();
    static std::map<std::string, std::string> ParseBuildVariablesFile();

private:
    static const AssetBundleManagerData::UrlData& Find(const AssetBundleManagerData& data, EnvironmentType type);
};

} // namespace Dodi::Downloading::AssetBundles
