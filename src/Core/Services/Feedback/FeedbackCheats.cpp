/*
 * Builds a "Feedback" list of cheats: a button for each named haptic preset, three number
 * controls, and buttons that play an effect with those three values or stop it.
 */
#include "Core/Basics/CheatList.h"
#include "Engine/Native/Haptics.h"

namespace Core {

/// Lets testers play all haptic effects, and one with their own values.
class FeedbackCheats final : public Object, public ICheatProvider {
    DESCRIBED(FeedbackCheats)
    std::vector<CheatList> Cheats() override;

    float _amplitude = 1;
    float _frequency = 1;
    float _duration = 3;
};
DESCRIBE(FeedbackCheats) {
    is.A<ICheatProvider>();
    is.Marked(Service{});
}

std::vector<CheatList> FeedbackCheats::Cheats() {
    CheatItems items;
    for (const auto& [preset, name] : NamesOf<Haptics::Preset>)
        items.push_back(CheatButton(std::string(name), [preset] { Current<Haptics>().Play(preset); }));
    const auto add = [&](std::string title, float& value) {
        // The control edits the member itself through this reference, so it must not outlive this
        // object.
        const auto change = [&value](float chosen) { return value = chosen; };
        items.push_back(std::make_shared<CheatItem::IncrementFloat>(value, change, std::vector<float>()));
        items.back()->Title = std::move(title);
    };
    add("Amplitude", _amplitude);
    add("Frequency", _frequency);
    add("Duration", _duration);
    // Reads the members when pressed, so it plays the values chosen since the page was built.
    items.push_back(CheatButton("Play", [this] { Current<Haptics>().Play(_amplitude, _frequency, _duration); }));
    items.push_back(CheatButton("Stop", [] { Current<Haptics>().Stop(); }));
    return {{"Feedback", {CheatColumn("!Feedbacks", std::move(items))}}};
}

}  // namespace Core
