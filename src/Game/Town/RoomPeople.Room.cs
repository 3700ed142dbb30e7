/*
 * Moves residents out of the way of a fight or of the quest target, and back afterwards. MakeRoom
 * runs every frame and picks for each person StepBack, GoBack or nothing. Both share _left, which
 * holds the place and turn he had before his first step; an entry there means that he is away. A
 * fight goes before a quest target, and nobody walks home until it is over.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Player;
using Corvane.Game.Quests.Waypoint;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Town;

/// <content>Whoever stands about in a room steps out of a fight, and away from whom the kite hangs over, looks on from there, and goes back to what he was at.</content>
public sealed partial class RoomPeople
{
    private const float SteppingSpeed = 2.2f, ReturningSpeed = 1.2f, TurnSpeed = 300f, Caution = 0.3f;
    private const string Back = "walk_back", Home = "walk", Watching = "stand_watch";

    [Inject] private ICombatModeService _fights = null!;
    [Inject] private EnemyAIManager _enemies = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private QuestDirectionIndicatorService _waypoint = null!;

    /// <summary>Where those stood who have left their places for a fight.</summary>
    private readonly Dictionary<SceneObject, (Vector3 Place, float Yaw)> _left = [];

    private void MakeRoom()
    {
        bool isFight = _fights.IsCombatModeEnabled;
        Transform? marked = !isFight && _waypoint.ActiveTarget is { } target && target.IsAlive() ? target : null;
        // With no fight and no target the work goes on as long as somebody still has to walk back.
        if ((!isFight && marked == null && _left.Count == 0) || _players.PlayerTransform is not { } player)
        {
            return;
        }

        foreach ((RoomPlaces.Resident resident, SceneObject person) in _people)
        {
            bool isAway = _left.ContainsKey(person);
            if (!person.IsActive)
            {
                // Whoever has been hidden is placed afresh when he returns, and an old entry would
                // make him walk off to a spot he no longer has.
                _left.Remove(person);
            }
            else if (isFight && resident.trade.Length == 0 && person.Get<PersonFigure>() is { IsSeated: false, IsLeaning: false })
            {
                // Traders, and whoever sits or leans, stay where they are.
                StepBack(person, Maths.Level(person.Transform.Position - player.Position), isAway, _enemies.RoomOfFight);
            }
            else if (marked != null && IsBefore(marked, isAway ? _left[person].Place : person.Transform.Position) && resident.trade.Length == 0
                && person.Transform != marked && person.Get<PersonFigure>() is { IsSeated: false, IsLeaning: false })
            {
                // Somebody already away was judged by the place he left, not by where he stands
                // now. Otherwise he would be out of the way after stepping back, go home, and have
                // to step back again.
                StepBack(person, Maths.Level(person.Transform.Position - marked.Position), isAway, FigurantPool.RoomForMarked);
            }
            else if (isAway && !isFight)
            {
                GoBack(resident, person);
            }
        }
    }

    /// <summary>Whether whoever stands there hides whom the kite hangs over.</summary>
    private static bool IsBefore(Transform marked, Vector3 place) => Vector3.DistanceSquared(place, marked.Position) < FigurantPool.RoomForMarked * FigurantPool.RoomForMarked;

    private void StepBack(SceneObject person, Vector3 away, bool isAway, float room)
    {
        Transform body = person.Transform;
        float distance = away.Length();
        // Whoever is away gets a wider ring, so that he doesn't waver at its rim: with a room of 3
        // he starts at less than 3 and stops at 3.3.
        bool isInRing = distance < room + (isAway ? Caution : 0f);
        if (!isInRing && !isAway)
        {
            return;
        }

        // Comes before the body moves, and TryAdd keeps the first entry, so later steps don't
        // overwrite his real place.
        _left.TryAdd(person, (body.Position, body.Yaw));
        string does = Watching;
        // Almost on top of the centre there is no usable direction, so he goes the way he faces.
        // Where no step is found he stands and watches.
        if (isInRing && SteppingBack.From(Host, body.Position, distance > 0.05f ? away / distance : body.Forward, SteppingSpeed * Time.FrameTime, out Vector3 ground))
        {
            (body.Position, does) = (ground, Back);
        }

        // Turned toward what he backs away from, so he walks backwards.
        body.Yaw = Maths.MoveTowardAngle(body.Yaw, Maths.Yaw(-away), TurnSpeed * Time.FrameTime);
        Show(person, does);
    }

    private void GoBack(RoomPlaces.Resident resident, SceneObject person)
    {
        (Vector3 place, float yaw) = _left[person];
        Transform body = person.Transform;
        Vector3 way = Maths.Level(place - body.Position);
        if (way.Length() > 0.02f)
        {
            body.Position = Maths.MoveToward(body.Position, place, ReturningSpeed * Time.FrameTime);
            body.Yaw = Maths.MoveTowardAngle(body.Yaw, Maths.Yaw(way), TurnSpeed * Time.FrameTime);
            Show(person, Home);
            return;
        }

        // Within two centimetres he is set down exactly, and with the entry gone the next frame no
        // longer counts him as away.
        body.Place(place, Maths.Turn(yaw));
        _left.Remove(person);
        Show(person, resident.holds.Length > 0 && !IsAtWork(resident, person) ? "idle" : resident.does);
    }

    private void Show(SceneObject person, string what)
    {
        // Called every frame, so a clip that is already playing must not be started again, or it
        // would stay at its beginning.
        if (Host.Animation.ClipOf(what) is { } clip && person.Get<ClipPlayer>() is { } body && !body.IsPlaying(clip))
        {
            body.Play(clip, 0.2f);
        }
    }
}
