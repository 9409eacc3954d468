#include "Core/Basics/Device/Constants.h"
#include "Core/Basics/Files/Persistence.h"
#include "Core/Basics/Setup/ApplicationEventSignal.h"
#include "Core/Player/Profile/ProfileLoader.h"
#include "Support.h"

using namespace Core;

namespace {

/// Players have files like this one: it must be read by every later version, and what stays as it is must be written as
/// it was.
TEST(SavesTest, AProfileOfVersion1StaysAsItIs) {
    const std::string saved = Persistence::WithByteOrderMark(
        R"({"UserSeed":"-3338055907821531820","UserID":"69fc8e63-08e4-4a1a-9d14-ef487db81431","SaveID":0,)"
        R"("InstallVersion":"1.0.0","CurrentVersion":"1.0.0","Timestamp":1798007178,"Timespend":86403,"Timelapse":60,)"
        R"("Records":{"ItemProfile":{"__type":"ItemProfile","Consumables":[)"
        R"({"Reference":"174d1eed-3090-41ad-aaf8-79637e702bd3","Amount":50},)"
        R"({"Reference":"625da021-a495-47d3-a6ef-e80b8ba901b9","Amount":4}],"Transient":[],"Unlimited":[)"
        R"({"Reference":"625da021-a495-47d3-a6ef-e80b8ba901b9","Timestamp":1998007178}],)"
        R"("Permanent":[{"Reference":"0","Status":2}]},)"
        R"("RechargeableProfile":{"__type":"RechargeableProfile","Rechargeables":[)"
        R"({"Reference":"625da021-a495-47d3-a6ef-e80b8ba901b9","Timestamp":1798007178,)"
        R"("Capacity":[{"Amount":2,"Expire":1998007178}],"Interval":[]}]},)"
        R"("RewardProfile":{"__type":"RewardProfile","Records":[{"Payload":"level-3","Reward":{"Items":[)"
        R"({"__type":"RewardItemExtended","Pack":{"__type":"ConsumablePack",)"
        R"("Reference":"174d1eed-3090-41ad-aaf8-79637e702bd3","Amount":5},"Hidden":true,"Special":false}],)"
        R"("State":"MetaState","Group":"a"},"Source":"test","Timestamp":1998007178}]},)"
        R"("AudioProfile":{"__type":"AudioProfile","Music":false,"Sound":true},)"
        R"("LivesRecord":{"__type":"LivesRecord","StartLevelTime":0},)"
        R"("LevelsRecord":{"__type":"LevelsRecord","CurrentLevel":50}}})");
    Persistence::SaveBytes(UserProfile::FILE_NAME, saved);
    const LogLines log;
    const auto container = Container::Create();
    container->Bind<ProfileManager>();
    container->Bind<ProfileLoader>();
    container->Build();
    EXPECT_TRUE(container->Resolve<ProfileLoader>().Setup().Result());
    container->Dispatcher().Dispatch(SignalEvent(ApplicationEventSignal::QUIT));
    std::string now = saved;
    now.replace(now.find("1.0.0", now.find("CurrentVersion")), 5, BuildConstants::Get().ApplicationVersion);
    EXPECT_EQ(Persistence::LoadBytes(UserProfile::FILE_NAME), now);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

}  // namespace
