/*
 * Sets the defaults of the A/B test records and lists their fields for Base::Fields. A default
 * SamplingAbTestData already drops events, and ModulesSamplingAbTestData builds on that: it
 * creates one such record per analytics module, then resets the one for which nothing is to be
 * dropped. A change to the event list below therefore reaches the modules whose records stay as
 * constructed.
 */
#include "sdk/abtests/AbTestRecords.h"

namespace Modules::General {

// Base::Fields learns of a member by its mention here, so a new member of the record has to be
// added to this list as well.
void RemoteAvailabilityAbTestData::Describe(Base::Fields& f) {
    FIELDS(f, IsApplicationEnabled, IsAppsflyerInitializationEnabled);
}

// SamplingDropPercent keeps the 95 from the header, so a default record withholds these events for
// 95 of 100 players. The names are plain strings, which the compiler cannot check against the code
// that sends the events. The groups differ in their endings: the mopub_ names include expire, the
// max_ names do not, and the huawei_ names lack try_show, too.
SamplingAbTestData::SamplingAbTestData()
    : SamplingDropEvents{"mopub_interstitial_availability_check",
                         "sublevel_finish",
                         "sublevel_start",
                         "mopub_interstitial_request",
                         "mopub_interstitial_answer",
                         "mopub_video_request",
                         "mopub_video_answer",
                         "mopub_interstitial_show",
                         "mopub_video_show",
                         "mopub_video_availability_check",
                         "mopub_interstitial_click",
                         "mopub_video_click",
                         "mopub_banner_availability_check",
                         "mopub_banner_show",
                         "mopub_banner_click",
                         "af_mopub_video_reward_placement_show",
                         "af_mopub_video_reward",
                         "sessions_count_3",
                         "sessions_count_10",
                         "sessions_count_15",
                         "sessions_count_20",
                         "sessions_count_30",
                         "chests9_finish",
                         "chest_finish",
                         "lottery_finish",
                         "upgrade_purchased",
                         "collection_open_by_button",
                         "collection_item_selected",
                         "piggy_bank_finish",
                         "mopub_interstitial_try_show",
                         "mopub_interstitial_close",
                         "mopub_video_try_show",
                         "mopub_video_close",
                         "mopub_interstitial_expire",
                         "mopub_video_expire",
                         "max_interstitial_availability_check",
                         "max_interstitial_request",
                         "max_interstitial_answer",
                         "max_video_request",
                         "max_video_answer",
                         "max_interstitial_show",
                         "max_video_show",
                         "max_video_availability_check",
                         "max_interstitial_click",
                         "max_video_click",
                         "max_banner_availability_check",
                         "max_banner_show",
                         "max_banner_click",
                         "af_max_video_reward_placement_show",
                         "af_max_video_reward",
                         "max_interstitial_try_show",
                         "max_interstitial_close",
                         "max_video_try_show",
                         "max_video_close",
                         "huawei_interstitial_availability_check",
                         "huawei_interstitial_request",
                         "huawei_interstitial_answer",
                         "huawei_video_request",
                         "huawei_video_answer",
                         "huawei_interstitial_show",
                         "huawei_video_show",
                         "huawei_video_availability_check",
                         "huawei_interstitial_click",
                         "huawei_video_click",
                         "huawei_banner_availability_check",
                         "huawei_banner_show",
                         "huawei_banner_click",
                         "af_huawei_video_reward_placement_show",
                         "af_huawei_video_reward",
                         "huawei_interstitial_close",
                         "huawei_video_close"} {}

void SamplingAbTestData::Describe(Base::Fields& f) { FIELDS(f, SamplingDropPercent, SamplingDropEvents); }

ModulesSamplingAbTestData::ModulesSamplingAbTestData() {
    // operator[] inserts a default record for a key that is not in the map yet, which is the whole
    // purpose of this statement and the next. Without them, the two modules would have no entry,
    // instead of one with 95 percent and the full list.
    SamplingTestDataPerModule["Modules.Adjust.AdjustAnalyticsServiceImplementor"];
    SamplingTestDataPerModule["Modules.AppsFlyer.AppsFlyerAnalyticsServiceImplementor"];
    auto& nothingDropped = SamplingTestDataPerModule["Modules.Firebase.FirebaseAnalyticsServiceImplementor"];
    // The entry was just created with 95 percent and the full list, so both members have to be
    // reset.
    nothingDropped.SamplingDropPercent = 0;
    nothingDropped.SamplingDropEvents.clear();
}

// The fields inside the map's values are listed by SamplingAbTestData::Describe(), so naming the
// map is enough here.
void ModulesSamplingAbTestData::Describe(Base::Fields& f) {
    FIELDS(f, IsSamplingMigrationAllowed, SamplingTestDataPerModule);
}

} // namespace Modules::General
