/*
 * Names the JSON fields of the application config and its parts, and merges a JSON fragment into a
 * main JSON text. The quoted names are the data format: a member can be renamed freely, but a
 * changed name no longer fits existing JSON. MergeJson parses and checks both texts before
 * MergeInto changes the parsed main tree, so an error never yields a half-merged text.
 */
#include "online/backend/ApplicationConfig.h"

#include "engine/content/Json.h"

namespace ZephOnline {

using Engine::Json;

void ApplicationConfigVersion::Describe(Base::Fields& f) {
    f("id", id)("name", name)("isActive", isActive)("conditions", conditions);
    f("replacementJsonFragment", replacementJsonFragment);
}

void ApplicationConfigTestGroup::Describe(Base::Fields& f) {
    f("id", id)("name", name)("participationDegree", participationDegree);
    f("replacementJsonFragment", replacementJsonFragment)("forcedUserIDs", forcedUserIDs);
    f("frozenAppConfigByVersion", frozenAppConfigByVersion);
}

void ApplicationConfigTest::Describe(Base::Fields& f) {
    f("id", id)("name", name)("isActive", isActive)("runningStartTime", runningStartTime);
    f("runningEndTime", runningEndTime)("recruitmentStartTime", recruitmentStartTime);
    f("recruitmentEndTime", recruitmentEndTime)("conditions", conditions)("participation", participation);
    f("groups", groups)("frozenActiveVersions", frozenActiveVersions)("frozenJsonByVersion", frozenJsonByVersion);
}

void ApplicationConfigVariable::Describe(Base::Fields& f) {
    f("name", name)("fieldType", fieldType)("description", description)("availableValues", availableValues);
}

void ApplicationConfig::Describe(Base::Fields& f) {
    f("id", id)("isActive", isActive)("stopsSmallerVersionTests", stopsSmallerVersionTests);
    f("minAppVersion", minAppVersion)("json", json)("variables", variables)("versions", versions)("tests", tests);
}

void RemoteConfigUserAdditionalInfo::Describe(Base::Fields& f) {
    f("isNewUser", isNewUser)("serverTime", serverTime)("userCreatedAt", userCreatedAt);
    f("userRandomInt", userRandomInt)("locale", locale);
}

namespace {

// Merges objects member by member and replaces everything else, lists included, as a whole:
// {"a":{"x":1,"y":2}} with {"a":{"y":3}} becomes {"a":{"x":1,"y":3}}.
void MergeInto(Json& main, const Json& additional) {
    for (auto& [name, theirs] : additional.Members()) {
        // A fragment therefore cannot remove or blank a member of the main object.
        if (theirs.IsNone()) continue;
        Json& ours = main[name];
        if (ours.IsObject() && theirs.IsObject())
            MergeInto(ours, theirs);
        else
            ours = theirs;
    }
}

} // namespace

Base::Result<std::string> MergeJson(const std::string& main, const std::string& additional) {
    // Without a fragment the main text is returned as it stands, neither parsed nor reformatted.
    if (additional.empty()) return main;
    auto merged = Json::Parse(main), fragment = Json::Parse(additional);
    // The main text is checked first, so its error is the one reported if both are invalid.
    for (const auto* json : {&merged, &fragment}) {
        if (!*json) return json->GetError();
        if (!(*json)->IsObject()) return Base::Error{"this is no JSON object", ""};
    }
    MergeInto(*merged, *fragment);
    return merged->ToText();
}

} // namespace ZephOnline
