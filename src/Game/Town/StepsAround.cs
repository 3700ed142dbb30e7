/*
 * Plays footsteps for walkers other than the player. While enabled it listens to the marks that
 * animation clips reach; Hear sifts them, finds the ground and plays the matching sound where the
 * walker is.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Physics;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;

namespace Corvane.Game.Town;

/// <summary>Whoever walks near the player is heard, softly, on the ground that he walks on.</summary>
public sealed class StepsAround : Component
{
    private const float Reach = 8f;

    [Inject] private AudioManager _audio = null!;
    [Inject] private IPlayerService _players = null!;

    protected override void OnEnable() => Host.Animation.Marked += Hear;

    protected override void OnDisable() => Host.Animation.Marked -= Hear;

    private void Hear(ClipPlayer walker, MarkReached mark)
    {
        // When clips blend, a step of weight 0.5 or less is dropped, so a faint clip adds no
        // second footfall. Distances are compared squared, 64 for a reach of 8.
        if (mark.Weight > 0.5f && mark.Name.StartsWith("step", StringComparison.Ordinal) && _players.PlayerManager is { } player
            && walker.Object != player.Object && Vector3.DistanceSquared(walker.Transform.Position, player.Transform.Position) < Reach * Reach)
        {
            // A walker without a body of his own borrows the ground under the player, who is near.
            GroundKind ground = (walker.Get<CharacterBody>() ?? player.Get<CharacterBody>())?.GroundBelow ?? GroundKind.Asphalt;
            _audio.PlaySFXAtPosition(SoundOf(ground), walker.Transform.Position);
        }
    }

    private static string SoundOf(GroundKind ground) => ground switch
    {
        GroundKind.Tiles => "Step_tile",
        GroundKind.Wood => "Step_wood",
        GroundKind.Grass => "Step_grass",
        _ => "Step_asphalt",
    };
}
