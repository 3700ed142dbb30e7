using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Core.Audio;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Watching;

/// <summary>A picture that lies on its face. Whoever turns it over sees for a moment nothing else, and then somebody has a word for it.</summary>
public sealed class TurnsOver : StepPart
{
    /// <summary>From so far above it, and so much before it, he looks for so long.</summary>
    private const float Above = 0.42f, Before = 0.16f, ToMiddle = 0.07f, Lens = 32f, Seconds = 2.4f;

    private const string Sound = "PageTurn";

    [MustBeSet] public SceneObject? back;
    [MustBeSet] public SceneObject? face;

    [Inject] private AudioManager _audio = null!;

    private bool _isTurned;

    internal override bool IsOffered => !_isTurned;

    internal override bool HasKey => !_isTurned;

    internal override bool OnKey()
    {
        _isTurned = true;
        back!.SetActive(false);
        face!.SetActive(true);
        _audio.PlaySFXAtPosition(Sound, Transform.Position);
        Run(Look());
        return true;
    }

    private IEnumerator Look()
    {
        Vector3 picture = face!.Transform.Position - Transform.Forward * ToMiddle;
        LookFrom(picture + Vector3.UnitY * Above + Transform.Forward * Before, picture, Lens, 0.3f);
        if (Player is { } player)
        {
            HoldPlayer(player);
        }

        yield return Wait.Seconds(Seconds);
        FreePlayer();
        LookAway();
        Finish();
    }
}
