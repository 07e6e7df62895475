/*
 * Lists the fields of the config records for Describe() and lays one JSON text over another.
 * MergeJson() parses both texts and passes them to MergeInto(), which walks the members of objects
 * and gives pairs of lists to MergeLists(). These two call each other, so the chosen array
 * handling applies at any depth.
 */
#include "spare/online/backend/ApplicationConfig.h"

#include "base/Find.h"
#include "engine/content/Json.h"

namespace ZephOnline {

using Engine::Json;

void ApplicationConfigVersion::Describe(Base::Fields& f) {
    FIELDS(f, id, name, isActive, conditions, replacementJsonFragment);
}

void ApplicationConfigTestGroup::Describe(Base::Fields& f) {
    FIELDS(f, id, name, participationDegree, replacementJsonFragment, forcedUserIDs, frozenAppConfigByVersion);
}

void ApplicationConfigTest::Describe(Base::Fields& f) {
    FIELDS(f, id, name, isActive, runningStartTime, runningEndTime, recruitmentStartTime, recruitmentEndTime,
           conditions, participation, groups, frozenActiveVersions, frozenJsonByVersion);
}

void ApplicationConfig::Describe(Base::Fields& f) {
    FIELDS(f, id, isActive, stopsSmallerVersionTests, minAppVersion, json, variables, versions, tests);
}

void RemoteConfigUserAdditionalInfo::Describe(Base::Fields& f) {
    // userAppVersion is not listed, so conditions do not get it from here.
    FIELDS(f, isNewUser, serverTime, userCreatedAt, userRandomInt, locale);
}

namespace {

// Declared ahead because MergeLists() and MergeInto() call each other.
void MergeInto(Json& main, const Json& additional, MergeArrayHandling arrays);

// Merging [2, 3] into [1, 2] gives [1, 2, 2, 3] with Concat, [1, 2, 3] with Union, [2, 3] with
// Replace and [2, 3] with Merge. A null entry keeps ours under Merge: [1, 2] and [null, 5, 6] give
// [1, 5, 6].
Json MergeLists(const Json& main, const Json& additional, MergeArrayHandling arrays) {
    if (arrays == MergeArrayHandling::Replace) return additional;
    std::vector<Json> merged = main.Entries();
    for (std::size_t i = 0; i < additional.Size(); ++i) {
        const Json& theirs = additional[i];
        // `merged` grows during the loop, so repeated entries within `additional` are dropped as
        // well.
        if (arrays == MergeArrayHandling::Union && Base::Contains(merged, theirs)) continue;
        if (arrays != MergeArrayHandling::Merge || i >= merged.size())
            merged.push_back(theirs);
        else if (merged[i].IsObject() && theirs.IsObject())
            MergeInto(merged[i], theirs, arrays);
        else if (!theirs.IsNone())
            merged[i] = merged[i].IsList() && theirs.IsList() ? MergeLists(merged[i], theirs, arrays) : theirs;
    }
    return Json::List(std::move(merged));
}

// Objects are merged member by member; other values are replaced, except pairs of lists. With
// Replace, {"a": {"x": 1}, "b": [1, 2]} and {"a": {"y": 2}, "b": [3]} give {"a": {"x": 1, "y": 2},
// "b": [3]}.
void MergeInto(Json& main, const Json& additional, MergeArrayHandling arrays) {
    for (auto& [name, theirs] : additional.Members()) {
        // A fragment can therefore change or add a member, but not remove one by setting it to
        // null.
        if (theirs.IsNone()) continue;
        Json& ours = main[name];
        if (ours.IsObject() && theirs.IsObject())
            MergeInto(ours, theirs, arrays);
        else
            ours = ours.IsList() && theirs.IsList() ? MergeLists(ours, theirs, arrays) : theirs;
    }
}

} // namespace

Base::Result<std::string> MergeJson(const std::string& main, const std::string& additional, MergeArrayHandling arrays) {
    // `main` is not parsed in this case, so its formatting stays and an error in it is not
    // reported here.
    if (additional.empty()) return main;
    auto merged = Json::Parse(main), fragment = Json::Parse(additional);
    for (const auto* json : {&merged, &fragment}) {
        if (!*json) return json->GetError();
        if (!(*json)->IsObject()) return Base::Error{"this is no JSON object", ""};
    }
    MergeInto(*merged, *fragment, arrays);
    return merged->ToText();
}

} // namespace ZephOnline
