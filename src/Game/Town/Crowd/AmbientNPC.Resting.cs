using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;

namespace Corvane.Game.Town.Crowd;

public sealed partial class AmbientNPC
{
    /// <summary>How much of a look into a shop one movement takes.</summary>
    private const float ShareOfBrowsing = 0.4f;

    private const float RoomForPlayer = 0.7f;

    private bool _hasEntered;
    private bool _cameFirst;

    private void EnterAnchor(AmbientAnchorBase anchor)
    {
        StopWalking();
        _claimed = anchor;
        _hasEntered = false;
        _isLeaving = false;
        _isInCompany = anchor is ChatAnchor { IsFull: true };
        _seat = ClaimedPlace;

        // A seat is no ground to walk on, but others go round it.
        _agent?.MovesObject = false;
        if (IsPinned && _seat != null)
        {
            Place(_seat.Position, FacingAt(_seat));
            Transform.Position = _seat.Position;
            _seat = null;
        }

        switch (anchor)
        {
            case SitAnchor:
                CurrentState = AmbientNPCState.Sit;
                break;
            case ChatAnchor chat:
                CurrentState = AmbientNPCState.Chat;
                _cameFirst = chat.IsSpeaker(this);
                break;
            case ShopAnchor:
                CurrentState = AmbientNPCState.Shop;
                break;
            case PoseAnchor:
                CurrentState = AmbientNPCState.Pose;
                break;
        }

        GoOnResting();
    }

    /// <summary>Who stands about makes room for a player who wants past, and comes back.</summary>
    private void StepAside()
    {
        if (CurrentState == AmbientNPCState.Sit || _isLeaving || _seat != null || ClaimedPlace is not { } home || _players.PlayerTransform is not { } player || _claimed is PoseAnchor { isStall: true })
        {
            return;
        }

        Vector3 away = Maths.Level(home.Position - player.Position), wanted = home.Position;
        float distance = away.Length();
        if (distance < RoomForPlayer)
        {
            away = distance > 0.05f ? away / distance : Vector3.Transform(Vector3.UnitX, home.Rotation);
            wanted += away * (RoomForPlayer - distance);
            wanted = Host.Physics.TouchesSphere(wanted + Vector3.UnitY * 0.9f, 0.2f, Layers.Closed) ? Transform.Position : wanted;
        }

        Transform.Position = Maths.MoveToward(Transform.Position, wanted, SettlePace * Time.FrameTime);
    }

    private void Rest()
    {
        Settle();
        StepAside();
        if (_isLeaving)
        {
            return;
        }

        if (IsTimeToLeave())
        {
            _isLeaving = true;
            SetTalking(false);
            Play(_config!.idleAnimationName);
        }
        else if (Time.Now >= _until)
        {
            GoOnResting();
        }
    }

    private void GoOnResting()
    {
        switch (_claimed)
        {
            case SitAnchor bench:
                Linger(bench.sitEnterAnimName, bench.sitLoopAnimName);
                break;
            case PoseAnchor spot:
                Linger(spot.enterAnimName, spot.loopAnimName);
                break;
            case ChatAnchor chat:
                TakeTurn(chat);
                break;
            case ShopAnchor shop:
                PlayOneOf(shop.browseAnimNames);
                _until = Time.Now + ShareOfBrowsing * Host.Chance.Between(_config!.shopDurationMin, _config.shopDurationMax);
                break;
        }
    }

    private void Linger(string enter, string loop)
    {
        if (!_hasEntered && enter.Length > 0)
        {
            Play(enter);
            _until = Time.Now + _config!.sitEnterBlendDuration;
        }
        else
        {
            Play(loop);
            _until = double.PositiveInfinity;
        }

        _hasEntered = true;
    }

    private void TakeTurn(ChatAnchor chat)
    {
        if (_hasEntered && _cameFirst && chat.IsFull)
        {
            chat.SwapSpeakerListener();
        }

        _hasEntered = true;
        bool speaks = chat.IsSpeaker(this);
        SetTalking(speaks);
        PlayOneOf(speaks ? chat.chatAnimNamesSpeaker : chat.chatAnimNamesListener);
        _until = Time.Now + Host.Chance.Between(_config!.chatTurnDurationMin, _config.chatTurnDurationMax);
    }

    private void PlayOneOf(string[] names)
    {
        if (names.Length > 0)
        {
            Play(Host.Chance.Pick(names));
        }
    }
}
