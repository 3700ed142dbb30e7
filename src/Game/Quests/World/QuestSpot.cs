using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Talk;
using Corvane.Game.Vehicles;

namespace Corvane.Game.Quests.World;

/// <summary>A spot to walk into: it plays its talk, where it has one, and the step is done.</summary>
public sealed class QuestSpot : StepPart, IVisited
{
    /// <summary>Whoever stays after he was interrupted hears it again.</summary>
    private const double SecondsToNext = 4.0;
    private const float Waist = 0.9f, Inside = 0.05f;

    [Inject] private Talks _talks = null!;
    [Inject] private MotorcycleManager _ride = null!;
    [Inject] private EnemyAIManager _enemies = null!;
    [Inject] private QuestWorldSpawner _questWorld = null!;

    private bool _isReached, _isInside;
    private double _next = double.PositiveInfinity;

    /// <summary>Whether he has come on what the step asks for.</summary>
    private bool HasVehicle => Step.Progress?.requiredVehicleKind is null or VehicleKind.None || Step.Progress.requiredVehicleKind == _ride.MountedVehicleKind;

    public override bool MayLeave => !_isReached || Step.Progress is not { isCompleted: false };

    public void OnVisitorEntered(Collider visitor)
    {
        if (visitor.Object.Tag == "Player")
        {
            _isInside = true;
            Reach();
        }
    }

    /// <summary>For whoever stands here already, what a talk has begun goes on without a look at the street in between.</summary>
    internal void GoOn()
    {
        if (!_isInside && Player is { } player && Get<Collider>() is { } ground && player.Transform.Position + Vector3.UnitY * Waist is var body
            && Vector3.Distance(ground.NearestPoint(body), body) < Inside)
        {
            _isInside = true;
            Reach();
        }
    }

    public void OnVisitorLeft(Collider visitor) => _isInside &= visitor.Object.Tag != "Player";

    protected override void OnFrame()
    {
        base.OnFrame();
        if (_isInside && (Time.Now >= _next || (!_isReached && HasVehicle && Step.Progress is { requiredVehicleKind: not VehicleKind.None })))
        {
            Reach();
        }
    }

    private void Reach()
    {
        string talk = Step.Spawn.talk;
        if (talk.Length > 0 && _enemies.IsFightOn)
        {
            // It is heard as soon as nobody hits him any more.
            _next = Time.Now + SecondsToNext;
            return;
        }

        if (Step.Spawn.isOnTheWay && talk.Length > 0 && _questWorld.HasGuestBeside(Step.QuestId))
        {
            // Whoever has somebody with him for another quest is told no story that has nothing to do with it. He will come past again.
            return;
        }

        if (talk.Length > 0 && Step.Quest is { status: QuestStatus.Completed } && _questWorld.IsAnybodyAwaited(talk))
        {
            // He comes to meet one of them: after a scene about something else he would still have to.
            return;
        }

        if (!HasVehicle || _isReached || (Step.Spawn.isOnTheWay && Step.IsToCome) || (Step.Spawn.isOnTheWay && (_talks.WasHeard(talk) || !_talks.MayPlay(talk))))
        {
            return;
        }

        (_isReached, _next) = (true, double.PositiveInfinity);
        if (talk.Length == 0 || !_talks.MayPlay(talk))
        {
            Finish(true);
        }
        else
        {
            _talks.Start(talk, Finish);
        }
    }

    /// <summary>He for whom it was too early or too late comes again.</summary>
    private void Finish(bool success)
    {
        (_isReached, _next) = (success, success ? double.PositiveInfinity : Time.Now + SecondsToNext);
        if (success && Step.Spawn is { IsGoal: true, tiedToObjectiveId.Length: > 0 })
        {
            Step.Complete();
            _isReached = Step.Progress is not { isCompleted: false };
        }
    }
}
