using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Physics;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Fighting;

/// <summary>
/// Somebody who lies on his back and can't get up by himself: at the interact key the player turns his own back to him, and both push.
/// </summary>
public sealed class OnHisBack : StepPart
{
    private const float OutOfSight = 18f;

    /// <summary>So far behind him the player stands as he begins to push, and in the end.</summary>
    private const float Begins = 1.05f, BackToBack = 0.34f;

    /// <summary>Both are seen from the side.</summary>
    private static readonly Vector3 s_eye = new(2.9f, 1.5f, 0.1f), s_target = new(0f, 0.85f, -0.3f);

    [MustBeSet] public ClipPlayer? body;
    public ClipTransition? lies;
    public ClipTransition? rises;
    public ClipTransition? stands;

    private bool _isUp;

    /// <summary>He goes home later, when nobody looks.</summary>
    public override bool MayLeave => !IsPlayerWithin(OutOfSight);

    internal override bool IsOffered => !_isUp;

    internal override bool HasKey => !_isUp;

    internal override bool OnKey()
    {
        _isUp = true;
        body!.Play(rises);
        Run(GetUp(rises?.Clip?.Length ?? 0f));
        return true;
    }

    protected override void OnEnable()
    {
        base.OnEnable();
        body!.Play(_isUp ? stands : lies);
    }

    private IEnumerator GetUp(float seconds)
    {
        if (Player is { } player)
        {
            HoldPlayer(player);
            LookFrom(Transform.PointToWorld(s_eye), Transform.PointToWorld(s_target), 48f, 0.3f);
            CharacterBody? feet = player.Get<CharacterBody>();
            feet?.Enabled = false;
            for (float since = 0f; since < seconds && player.IsAlive(); since += Time.FrameTime)
            {
                player.Transform.Place(Transform.PointToWorld(new Vector3(0f, 0f, -Maths.Lerp(Begins, BackToBack, since / seconds))), Maths.Turn(Transform.Yaw + 180f));
                yield return null;
            }

            // Then he turns round, and sees whom he has helped.
            player.Transform.Place(Transform.PointToWorld(new Vector3(0f, 0f, -Begins)), Transform.Rotation);
            feet?.Enabled = true;
            player.LookAhead();
            LookAway();
            FreePlayer();
        }

        body!.Play(stands);
        Finish();
    }
}
