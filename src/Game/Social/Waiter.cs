using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Corvane.Game.Things;

namespace Corvane.Game.Social;

/// <summary>
/// What somebody does who only waits: he talks with whoever waits beside him, looks at his phone or at the time, shifts his weight;
/// never for long, and never as somebody beside him does.
/// </summary>
public sealed class Waiter(Host host, Company company, ClipPlayer body)
{
    /// <summary>So long he does one thing.</summary>
    private const float Least = 7f, Most = 15f;

    /// <summary>How often he talks with somebody who could, and otherwise has something in his hands.</summary>
    private const float ShareTalk = 0.65f, SharePhone = 0.3f, ShareSquat = 0.2f;

    private const string Phone = "phone", LooksAtPhone = "look_phone", Squats = "stand_squat";

    private double _until;
    private bool _isWaiting;
    private HeldThing? _phone;
    private PersonFigure? _figure;

    /// <summary>Whether he also squats for a while, as boys do at the side of a street.</summary>
    public bool MaySquat { get; init; }

    /// <summary>What his body does; nothing until he waits.</summary>
    public MotionClip? Clip { get; private set; }

    /// <summary>Whom he talks with.</summary>
    public Transform? Partner => Chat?.PartnerOf(this).Body;

    /// <summary>Whether he has eyes only for what he holds.</summary>
    public bool IsReading => _phone != null;

    internal Chat? Chat { get; set; }

    internal bool HasRoomToTalk => Chat?.HasRoom != false && !IsReading && Clip?.Name != Squats;

    internal Vector3 Place => body.Transform.Position;

    private Transform Body => body.Transform;

    /// <summary>To be called in each frame in which he waits.</summary>
    /// <returns>Whether he has begun something else.</returns>
    public bool Wait()
    {
        MotionClip? before = Clip;
        if (!_isWaiting)
        {
            _isWaiting = true;
            _until = 0.0;
            company.Add(this);
        }

        if (Chat is { } chat)
        {
            chat.GoOn();
            _until = Chat == null ? 0.0 : double.PositiveInfinity;
        }
        else if (double.IsPositiveInfinity(_until))
        {
            // The others have gone.
            _until = 0.0;
        }

        (_figure ??= body.Object.GetBelow<PersonFigure>(true))?.IsTalking = Chat?.Tells(this) == true;
        if (Chat == null && host.Time.Now >= _until)
        {
            Choose();
        }

        return Clip != before;
    }

    /// <summary>Something else needs him: he puts away what he has.</summary>
    public void Stop()
    {
        if (!_isWaiting)
        {
            return;
        }

        _isWaiting = false;
        company.Remove(this);
        Chat?.Leave(this);
        PutAway();
        Clip = null;
        _figure?.IsTalking = false;
    }

    internal void Show(MotionClip? clip)
    {
        PutAway();
        Clip = clip;
    }

    private void Choose()
    {
        bool isFirst = Clip == null;
        _until = host.Time.Now + host.ShowChance.Between(Least, Most);
        if (host.ShowChance.Happens(ShareTalk) && company.FindFor(this) is { } other)
        {
            if (other.Chat is { } chat)
            {
                chat.Join(this);
            }
            else
            {
                new Chat(host, other, this).GoOn();
            }

            return;
        }

        PutAway();
        if (!isFirst && host.ShowChance.Happens(SharePhone) && !Stances.IsTaken(host, body, LooksAtPhone))
        {
            Clip = host.Animation.ClipOf(LooksAtPhone);
            _phone = HeldThing.Give(body, Phone);
        }
        else
        {
            Clip = MaySquat && !isFirst && host.ShowChance.Happens(ShareSquat) && !Stances.IsTaken(host, body, Squats) ? host.Animation.ClipOf(Squats) : Stances.Choose(host, body);
        }
    }

    private void PutAway()
    {
        if (_phone is { IsDestroyed: false } phone)
        {
            phone.Object.Destroy();
        }

        _phone = null;
    }
}
