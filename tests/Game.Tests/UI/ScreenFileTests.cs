/*
 * Opens each screen file of the content folder in a host of its own and checks that the arrow keys
 * alone lead to every control that can take the focus. The controls of the screen are collected
 * first, then Reached searches outward from the focused one, and whatever it did not find is
 * reported by name.
 */
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Start;

namespace Corvane.Game.Tests.UI;

public class ScreenFileTests
{
    private static readonly Key[] s_arrows = [Key.Up, Key.Down, Key.Left, Key.Right];

    public static TheoryData<string> Screens => [.. Directory.EnumerateFiles(Path.Combine(ContentFolder.Find(), "data", "ui"), "*.json").Select(file => Path.GetFileNameWithoutExtension(file)!).Order()];

    [Theory]
    [MemberData(nameof(Screens))]
    public void Arrows_alone_reach_every_control_of_a_screen(string name)
    {
        string saves = Directory.CreateTempSubdirectory("corvane-screens-").FullName;
        using (Host host = CorvaneGame.Create(saves, false, true, 1))
        {
            UserInterface user = host.Services.Resolve<UserInterface>()!;
            SceneObject thing = host.World.Copy(host.Assets.Get<Template>("ui/" + name)!, active: true);
            host.Frame(1.0 / 60.0);
            // A screen that takes no focus only has to open and get through one frame.
            if (user.TopScreen is { TakesFocus: true } screen)
            {
                var all = new List<Control>();
                thing.GetAllBelow(all);

                // The words "Esc Back" are there for the mouse; whoever has keys presses that one.
                all.RemoveAll(control => !control.CanFocus || (control == screen.Back && control.Object.Get<OverLastKey>() != null));
                Assert.Empty(all.Except(Reached(host, user)).Select(control => control.Name));
                Assert.True(screen.Back == null || screen.Back.IsUsable, "Its way back can't be clicked.");
            }
        }

        Directory.Delete(saves, true);
    }

    /// <summary>
    /// Searches breadth first: each control found is tried with all four arrows. Without a focused
    /// control at the start the result is empty.
    /// </summary>
    private static HashSet<Control> Reached(Host host, UserInterface user)
    {
        var reached = new HashSet<Control>();
        var open = new Queue<Control>();
        if (user.Focused is { } first)
        {
            reached.Add(first);
            open.Enqueue(first);
        }

        while (open.TryDequeue(out Control? from))
        {
            foreach (Key key in s_arrows)
            {
                // The arrow before may have moved the focus away, so it is put back for each key.
                from.Focus();
                host.Devices.Set(key, true);
                host.Frame(1.0 / 60.0);
                host.Devices.Set(key, false);
                host.Frame(1.0 / 60.0);
                // Add is false for a control already known, so each is queued once and the search
                // ends.
                if (user.Focused is { } next && reached.Add(next))
                {
                    open.Enqueue(next);
                }
            }
        }

        return reached;
    }
}
