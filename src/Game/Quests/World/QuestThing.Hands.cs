using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Corvane.Game.Things;

namespace Corvane.Game.Quests.World;

/// <content>What the player takes into his hands, and brings to whoever wants it.</content>
public partial class QuestThing
{
    /// <summary>By how much farther one reaches for what stands on a table than for what lies at one's feet.</summary>
    private const float AlongTable = 0.5f;

    /// <summary>From farther away nobody whose hands are full is offered something else.</summary>
    private const float ForExchange = 1.6f;

    /// <summary>Farther than anything in reach.</summary>
    private const float Elsewhere = 1000f;

    /// <summary>What is seen here once it has got what it wants.</summary>
    public SceneObject? received;

    /// <summary>What stays here once it has done its part: nobody sees a stool vanish that he has just mended.</summary>
    public SceneObject? leaves;

    /// <summary>What the player holds out here, so that something is put into it.</summary>
    public string holdsOut = "";

    [Inject] private Hands _hands = null!;

    private SceneObject? _stands;

    /// <summary>Whether it would take the place of what he has in his hands.</summary>
    private bool _isInstead;

    /// <summary>He has just said what he wants, and finds other words for it.</summary>
    private bool _isHeard;

    /// <summary>Whether he has called out what he has to say to whoever comes.</summary>
    private protected bool HasCalled { get; set; }

    /// <summary>The text that offers a thing.</summary>
    internal static string PromptOf(string thing) => "TAKE_" + thing.ToUpperInvariant();

    /// <summary>An errand's thing that nobody else speaks of says what it is for.</summary>
    private string Caption => Step is { Quest.questType: QuestType.Daily, Progress.description: { Length: > 0 } errand } ? errand : PromptOf(Spawn.gives);

    /// <summary>Puts the thing itself there, until somebody takes it.</summary>
    internal void Stand(Vector3 place)
    {
        if (Host.Services.Resolve<HandThings>() is { } things && things.Has(Spawn.gives))
        {
            objName = Caption;
            _stands = World.Create(Spawn.gives, Transform);
            _stands.Transform.Position = place;
            _stands.Add<MeshRenderer>().Meshes = [things.MeshOf(Spawn.gives)];
            ReachRound(_stands.Transform);
        }
    }

    /// <summary>One takes it from before the table, from behind it, or from its other end: the ground for that goes all round the thing.</summary>
    private void ReachRound(Transform thing)
    {
        if (Get<SphereCollider>() is { } ground)
        {
            Vector3 aside = Maths.Level(thing.LocalPosition) / 2f;
            ground.Center += aside;
            ground.Radius += aside.Length() + AlongTable;
        }
    }

    /// <summary>Somebody has got what he wanted.</summary>
    protected virtual void Receive(string thing) => received?.SetActive(true);

    private protected bool Say(string how = "") => Step.Say(Step.Moment + how);

    /// <summary>Whether what he wants stands somewhere: then his talk waits for it.</summary>
    private bool IsToBeFetched => Step.Quest?.additionalSpawns.Exists(other => other.IsToTake && other.gives == Spawn.wants && other.tiedToObjectiveId == Spawn.tiedToObjectiveId) == true;

    private bool IsThere => _stands == null || !(_hands.Has(Step.QuestId, Spawn.gives) || _hands.WasGiven(Step.QuestId, Spawn.gives));

    private bool IsMeant()
    {
        if (_stands == null || Player is not { } player)
        {
            return true;
        }

        if (_hands.Thing.Length > 0 && ((_hands.IsRight && (_hands.IsJustTaken || !IsLookedAt)) || Maths.Level(_stands.Transform.Position - player.Transform.Position).Length() > ForExchange))
        {
            return false;
        }

        foreach (QuestThing other in _hands.Offered)
        {
            if (other != this && other.IsThere && !other.Step.IsToCome && Away(other) < Away(this))
            {
                return false;
            }
        }

        return true;

        // What belongs to the quest that he follows lies before everything else.
        float Away(QuestThing thing) => Maths.Level(thing._stands!.Transform.Position - player.Transform.Position).LengthSquared() + (thing.Step.QuestId == _waypoint.ActiveStep.QuestId ? 0f : Elsewhere);
    }

    /// <summary>A table asks for nothing: it is there for whoever has something to put on it. So is somebody who speaks only to those who carry something.</summary>
    private bool IsOfUse => Spawn is not { wants.Length: > 0, talk.Length: 0 } || Spawn is { person.Length: > 0, needs.Length: 0 } || _hands.Has(Step.QuestId, Spawn.wants);

    private void OfferInHand(bool isOffered)
    {
        if (!isOffered)
        {
            _hands.Offered.Remove(this);
        }
        else if (_stands != null)
        {
            _hands.Offered.Add(this);
        }
    }

    private void ShowWhatStands()
    {
        if (_stands.IsAlive() && _stands.ActiveSelf != IsThere)
        {
            _stands.SetActive(IsThere);
        }

        bool isInstead = _stands != null && _hands.Thing.Length > 0;
        if (isInstead != _isInstead)
        {
            _isInstead = isInstead;
            Offer(isInstead ? Host.Texts.Get("TAKE_INSTEAD", values: [Host.Texts.Get(PromptOf(Spawn.gives))]) : Caption);
        }
    }

    private void PickUp()
    {
        _hands.Take(Step.QuestId, Spawn.gives);
        Say();
        Leave();
    }

    protected void NotifyHeard()
    {
        _isHeard = true;
        _hands.Hear(Step.QuestId, Spawn);
    }

    /// <summary>Whether he waits for what he has asked for, and no kite tells so.</summary>
    private protected bool HasOrdered => !IsDone && Spawn is { IsGoal: true, talk.Length: 0, wants.Length: > 0 } && _hands.WasHeard(Spawn) && _waypoint.ActiveTarget != (Transform.Parent ?? Transform);

    /// <summary>Whether the player has something of this quest in his hands, and finds out himself for whom.</summary>
    private protected bool IsCarrying => _hands.IsFor(Step.QuestId);

    /// <summary>What changes hands in a talk.</summary>
    private void Exchange()
    {
        if (_hands.Has(Step.QuestId, Spawn.wants))
        {
            _hands.Give();
        }

        if (Spawn.gives.Length > 0)
        {
            _hands.Take(Step.QuestId, Spawn.gives);
        }
    }

    /// <summary>Whoever gets something else than he wants says whose it looks like, and whoever gets nothing says what he wants.</summary>
    private void TakeOver()
    {
        if (!_hands.Has(Step.QuestId, Spawn.wants))
        {
            string thing = _hands.Thing;
            if (thing.Length > 0)
            {
                _hands.Mistake();
            }

            if (thing.Length == 0 || !(Say("_wrong_" + thing) || Say("_wrong")))
            {
                if (!_isHeard || !Say("_again"))
                {
                    Say();
                }

                // Whoever is asked has told it, and needn't call it out again.
                HasCalled = true;
                _hands.Hear(Step.QuestId, Spawn);
            }

            _isHeard = !_isHeard;
            return;
        }

        bool isSpilt = _hands.Left < Hands.Full;
        _hands.Give();
        _hands.Hear(Step.QuestId, Spawn);
        Receive(Spawn.wants);
        if (!(isSpilt && Say("_spilt")) && !(_hands.HasMistaken(Step.QuestId) && Say("_right_at_last")))
        {
            Say("_right");
        }

        Finish();
    }
}
