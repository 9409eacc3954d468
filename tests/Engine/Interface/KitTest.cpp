/*
 * Loads the finished interface templates and checks that they work alone and keep their
 * proportions. Each template is placed on the fixture's canvas, run for at least a frame and
 * measured in its own units. The expected numbers belong to the template assets, so a change to
 * their margins or press depth has to be made here too.
 */
#include "Engine/Interface/Dropdown.h"
#include "Engine/Interface/Toggle.h"
#include "Engine/Text/Label.h"
#include "ScreenFixture.h"

namespace {

class KitTest : public ScreenFixture {
protected:
    /// Returns the offset of an object's centre from the centre of the object around it.
    static Vector2 OffsetOf(const SceneObject& object, const SceneObject& around) {
        const Transform &inner = object.GetTransform(), &outer = around.GetTransform();
        // Going through world space allows any number of objects in between, and the result is in
        // the units of `around`, whatever its scale.
        return outer.ToLocal(inner.ToWorld(inner.LocalRect().Center())) - outer.LocalRect().Center();
    }
};

TEST_F(KitTest, EveryTemplateWorksOnItsOwn) {
    // Exists before the first template is loaded, so that errors during instantiation are
    // collected too.
    const LogLines log;
    for (const char* folder : {"interface/", "gallery/"}) {
        for (const Assets::Entry* entry : Current<Assets>().Under(folder)) {
            SCOPED_TRACE(entry->address);
            SceneObject& object = Instantiate(entry->address, &canvas);
            RunFor(0.1);
            object.Destroy();
        }
    }
    EXPECT_THAT(log.errors, ElementsAre());
}

TEST_F(KitTest, ButtonLabelIsInTheMiddleOfTheFaceAndMovesWithIt) {
    const struct {
        const char* address;
        float height;  // of the label above the centre of the button
        float pressDepth;
    } cases[] = {{"interface/button-main", 8, 11}, {"interface/button-small-plain", 6, 7}};
    for (const auto& [address, height, pressDepth] : cases) {
        SceneObject& button = Instantiate(address, &canvas);
        const SceneObject& label = *button.Find("Content/Label");
        Step();
        const Vector2 offset = OffsetOf(label, button);
        EXPECT_NEAR(offset.x, -4, 0.01f) << address;
        EXPECT_NEAR(offset.y, height, 0.01f) << address;
        input.Press(At(540, 960));
        Step();
        // The label sinks with the face: 8 - 11 = -3 for the main button and 6 - 7 = -1 for the
        // small one.
        EXPECT_NEAR(OffsetOf(label, button).y, height - pressDepth, 0.01f) << address;
        // Lifts the finger before the next case, which presses at the same point.
        input.Lift(At(540, 960));
        button.Destroy();
        Step();
    }
}

TEST_F(KitTest, LongTextShrinksWithinTheMarginsOfItsButton) {
    SceneObject& button = Instantiate("interface/button-coins", &canvas);
    Label& label = *button.Find("Content/Label")->Get<Label>();
    label.Text = "A text that is longer than its button";
    Step();
    const Transform &outer = button.GetTransform(), &price = button.Find("Content/Price")->GetTransform();
    // Corner 0 is the lower left and corner 2 the upper right, so these lines check a left margin
    // of 40 and a right margin of 48.
    EXPECT_NEAR(outer.ToLocal(label.GetTransform().WorldCorners()[0]).x, outer.LocalRect().min.x + 40, 0.1f);
    EXPECT_NEAR(outer.ToLocal(price.WorldCorners()[2]).x, outer.LocalRect().Max().x - 48, 0.1f);
    EXPECT_LT(label.ShownSize(), label.Size);
}

}  // namespace
