using Corvane.Engine;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Watching;

/// <summary>Lights that the player lit before he went away or left the game: as many of those beneath it, in their order, as the step had counted by then.</summary>
public sealed class LitBefore : StepPart
{
    protected override void OnStart() => Light(0);

    private protected override void OnRestored(int done) => Light(done);

    private void Light(int count)
    {
        for (int i = 0; i < Transform.Children.Count; i++)
        {
            Transform.Children[i].Object.SetActive(i < count);
        }
    }
}
