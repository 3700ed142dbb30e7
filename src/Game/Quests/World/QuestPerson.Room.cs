using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Town;

namespace Corvane.Game.Quests.World;

/// <content>Whoever stands about steps back when a fight comes to him, and returns to his place afterwards.</content>
public partial class QuestPerson
{
    /// <summary>He lets it come a little nearer than it should, and then goes a little farther than he must.</summary>
    private const float Patience = 0.6f, Caution = 0.4f;

    private const float SteppingSpeed = 2.2f, ReturningSpeed = 1.2f, RunningSpeed = 3.2f, TurnSpeed = 300f;

    /// <summary>For those on their feet. Who has work to do in a step stays at it.</summary>
    public bool makesRoom;

    [Inject] private EnemyAIManager _enemies = null!;

    /// <summary>Where he stood before.</summary>
    private (Vector3 Place, float Yaw)? _home;

    /// <summary>Where he belongs, wherever somebody has called him to. Whoever stays to help has it kept for him, and goes back when it is given to him again.</summary>
    internal (Vector3 Place, float Yaw)? Home
    {
        get => _home ?? ((Transform.Parent ?? Transform) is var body ? (body.Position, body.Yaw) : null);
        set => _home = value;
    }

    /// <summary>The clip in which he walks; nothing while he stands.</summary>
    private string _walk = "";

    private void MakeRoom(Vector3 fight)
    {
        Transform body = Transform.Parent ?? Transform;
        Vector3 away = Maths.Level(body.Position - fight);
        float distance = away.Length();
        if (_fights.IsCombatModeEnabled && !IsTalking && distance < _enemies.RoomOfFight + (_walk.Length > 0 ? Caution : -Patience))
        {
            _home ??= (body.Position, body.Yaw);
            bool isFree = SteppingBack.From(Host, body.Position, distance > 0.05f ? away / distance : body.Forward, SteppingSpeed * Time.FrameTime, out Vector3 ground);
            Walk(isFree ? "walk_back" : "");
            body.Position = isFree ? ground : body.Position;
            body.Yaw = Maths.MoveTowardAngle(body.Yaw, Maths.Yaw(-away), TurnSpeed * Time.FrameTime);
        }
        else if (_home is not { } home || _fights.IsCombatModeEnabled || IsTalking)
        {
            Walk("");
        }
        else if (Maths.Level(home.Place - body.Position) is var way && way.Length() > 0.02f)
        {
            Walk("walk");
            body.Position = Maths.MoveToward(body.Position, home.Place, ReturningSpeed * Time.FrameTime);
            body.Yaw = Maths.MoveTowardAngle(body.Yaw, Maths.Yaw(way), TurnSpeed * Time.FrameTime);
        }
        else
        {
            Walk("");
            body.Yaw = Maths.MoveTowardAngle(body.Yaw, home.Yaw, TurnSpeed * Time.FrameTime);
            _home = body.Yaw == home.Yaw ? null : _home;
        }
    }

    /// <summary>Runs after somebody until he is near again, and looks at him.</summary>
    internal IEnumerator StepAfter(Transform other, float within)
    {
        Transform body = Transform.Parent ?? Transform;
        while (other.IsAlive() && Maths.Level(other.Position - body.Position) is var way && way.Length() > within)
        {
            Vector3 goal = body.Position + Maths.Normalize(way) * (RunningSpeed * Time.FrameTime);
            if (!SteppingBack.IsFree(Host, goal, out Vector3 ground))
            {
                break;
            }

            Walk("run");
            body.Position = ground;
            body.Yaw = Maths.MoveTowardAngle(body.Yaw, Maths.Yaw(way), TurnSpeed * Time.FrameTime);
            yield return null;
        }

        Walk("");
        if (other.IsAlive())
        {
            body.Yaw = Maths.Yaw(Maths.Level(other.Position - body.Position));
        }
    }

    private void Walk(string clip)
    {
        if (clip == _walk)
        {
            return;
        }

        _walk = clip;
        if (clip.Length > 0)
        {
            clips?.Play(Host.Animation.ClipOf(clip), 0.15f);
        }
        else
        {
            clips?.Play(rest);
        }
    }
}
