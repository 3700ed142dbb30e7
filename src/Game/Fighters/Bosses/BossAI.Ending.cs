using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core;

namespace Corvane.Game.Fighters.Bosses;

/// <content>The end: he lies, sits up, and talks from the ground.</content>
public sealed partial class BossAI
{
    private const float Silence = 2f, LongestRest = 60f;

    /// <summary>From his feet to where his head comes to lie, half his back, and the heights at which something may stand in the way.</summary>
    private const float FallLength = 1.9f, HalfBack = 0.28f, LowThings = 0.25f, Tables = 0.8f;

    /// <summary>How many ways he could fall, and the degrees between them.</summary>
    private const int Turns = 13;
    private const float TurnStep = 25f;

    private bool _isBeaten;

    /// <summary>Whether he sits there after his fall, and can be talked to.</summary>
    internal bool HasSatUp { get; private set; }

    /// <summary>Whether this is somebody who has lost, and is still here.</summary>
    internal bool IsBeaten(string person) => _isBeaten && PersonId == person;

    protected override void HandleDeath()
    {
        BreakString();
        _patternController?.StopForGood();
        DismissMinions();
        base.HandleDeath();
    }

    /// <summary>Always on his back: that is how he can sit up. At a wall he is spun round to where there is room for all of him.</summary>
    private protected override Vector3 LastFall(HitData hit)
    {
        FaceTarget(hit.Attacker);
        float yaw = Transform.Yaw, best = yaw, most = 0f;
        for (int i = 0; i < Turns && most < FallLength; i++)
        {
            float turned = yaw + (i % 2 == 0 ? -1f : 1f) * ((i + 1) / 2) * TurnStep, room = RoomBehind(turned);
            (best, most) = room > most + 0.01f ? (turned, room) : (best, most);
        }

        Transform.Rotation = Maths.Turn(best);
        return Transform.Forward;
    }

    /// <summary>How far he could fall on his back, at most as far as he does.</summary>
    private float RoomBehind(float yaw)
    {
        Vector3 back = Vector3.Transform(-Vector3.UnitZ, Maths.Turn(yaw)), aside = new(back.Z, 0f, -back.X);
        float room = FallLength;
        for (int i = 0; i < 6; i++)
        {
            Vector3 from = Transform.Position + aside * (HalfBack * (i % 3 - 1)) + Vector3.UnitY * (i < 3 ? LowThings : Tables);
            room = Host.Physics.Ray(from, back, room, Layers.Closed | (1 << Layers.Prop), out Hit thing) ? thing.Distance : room;
        }

        return room;
    }

    private protected override void StayBehind(float fall)
    {
        _isBeaten = true;
        Run(SitUp(fall));
    }

    private IEnumerator SitUp(float fall)
    {
        yield return Wait.Seconds(fall + Silence);
        ClipState? rising = _animationPlayer?.Play(Host.Animation.ClipOf("bondan_sit"), 0.1f, fromStart: true);
        yield return Wait.Seconds(rising?.Length ?? 0f);
        _animationPlayer?.Play(Host.Animation.ClipOf("bondan_floor"), 0.2f);
        HasSatUp = true;

        // The talk that follows brings him along; without one he goes home when nobody looks any more.
        for (float elapsed = 0f; _notices.Running == null && elapsed < LongestRest; elapsed += Time.FrameTime)
        {
            yield return null;
        }

        Object.Destroy();
    }
}
