/*
 * Checks two effects that belong to one style by playing the same scene in several styles. TakeUp
 * opens a course with the style fully learned, an enemy is met, and the left mouse button is set
 * frame by frame through the host's devices. A button state counts only once a frame is run after
 * it, so the order of Set and Frame matters throughout.
 */
using Corvane.Engine.Input;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Styles;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Tests.Fighters;

/// <summary>What can be done in one style only.</summary>
public sealed class StyleMannerTests
{
    [Theory]
    [InlineData("silat", true)]
    [InlineData("street", false)]
    [InlineData("boxing", false)]
    public void In_silat_whoever_strikes_falls_over_the_answer(string style, bool falls)
    {
        using EnemyCourse course = TakeUp(style);
        EnemyAI enemy = course.Meet("gilang", 1.5f);
        // Waits for a blow that is at most 0.42 seconds from contact but not yet there, so that
        // the press answers it; gives up after 1200 frames.
        for (int i = 0; i < 1200 && enemy.SecondsToContact is <= 0f or > 0.42f; i++)
        {
            course.Frame();
        }

        Press(course);
        bool hasFallen = false;
        for (int i = 0; i < 40; i++)
        {
            course.Frame();
            // Gathered over all 40 frames, because he may be on his feet again by the last one.
            hasFallen |= enemy.Body.IsDown;
        }

        Assert.Equal(falls, hasFallen);
    }

    [Theory]
    [InlineData("boxing", true, true)]
    [InlineData("boxing", false, false)]
    [InlineData("street", true, false)]
    public void In_boxing_blows_in_time_open_a_guard(string style, bool isInTime, bool opens)
    {
        using EnemyCourse course = TakeUp(style);
        EnemyAI enemy = course.Meet("gilang", 1.1f);
        PlayerCombat own = course.Player.Object.Get<PlayerCombat>()!;
        int health = enemy.CurrentHealth;
        // One less than the present number, so that the first press isn't held back as a repeat.
        int last = own.AttackSequence - 1;
        for (int i = 0; i < 90; i++)
        {
            // He keeps his arms up, whatever comes.
            enemy.Body.Begin(FighterState.Guarding);
            // In time means one press for each attack number, once its touch is due; the next
            // waits until the number has changed. Out of time means frames 0, 5, 10 and so on, 18
            // presses in 90 frames.
            bool isDue = isInTime ? own.AttackSequence != last && own.SecondsToTouch <= 0f : i % 5 == 0;
            last = isDue ? own.AttackSequence : last;
            course.Host.Devices.Set(MouseButton.Left, isDue);
            course.Frame();
        }

        Assert.Equal(opens, enemy.CurrentHealth < health);
    }

    private static EnemyCourse TakeUp(string style)
    {
        var course = new EnemyCourse();
        StyleMasteryService mastery = course.Host.Services.Resolve<StyleMasteryService>()!;
        // Unlocks all nodes of the style's tree, so the result doesn't hang on what has been
        // learned.
        mastery.LoadFromSave([new() { styleId = style, unlockedNodeIds = [.. mastery.TreeFor(style)!.Nodes.Select(node => node.NodeId)] }], style);
        return course;
    }

    /// <summary>
    /// Holds the button for one frame. The release takes effect with the next frame, which the
    /// caller has to run.
    /// </summary>
    private static void Press(EnemyCourse course)
    {
        course.Host.Devices.Set(MouseButton.Left, true);
        course.Frame();
        course.Host.Devices.Set(MouseButton.Left, false);
    }
}
